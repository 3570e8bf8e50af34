// Objects that have nothing to read or call: they give the work behind them its lifetime.

import { defineDomainObject, emptyRecord } from '@vorn/kernel';

export const branchNamerObject = defineDomainObject({
  id: 'vorn.git/branch-namer',
  home: 'main',
  description: "Automatically names new worktree branches from the session's first prompt.",
  state: emptyRecord,
});

export const gitWindowObject = defineDomainObject({
  id: 'vorn.git/window',
  home: 'renderer',
  description: "This window's git query cache invalidation and active pull-request directories.",
  state: emptyRecord,
});
