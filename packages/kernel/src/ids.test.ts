/*
 * Pins down which texts count as qualified ids, plugin ids and context key names.
 */
import { expect, test } from 'vitest';
import { ContextKeyName, isPluginId, parseQualifiedId } from './ids';

test.each([
  ['kernel/app', 'kernel', 'app'],
  ['vorn.chat/composer', 'vorn.chat', 'composer'],
  ['kernel/flag:developer', 'kernel', 'flag:developer'],
  ['vorn.chat/pane.2', 'vorn.chat', 'pane.2'],
])('%s is a qualified id', (id, owner, local) => expect(parseQualifiedId(id)).toEqual({ owner, local }));

// `2nd` fails because a local name starts with a letter, though a later part may start with a
// digit, as in `pane.2`.
test.each(['chat/composer', 'vorn.chat/a/b', '/composer', 'vorn.chat/', 'vorn.chat/2nd', 'vorn.Chat/a', 'composer'])(
  '%s is no qualified id',
  (id) => expect(parseQualifiedId(id)).toBeUndefined(),
);

test('plugin ids', () => {
  // A plugin id needs at least one dot, so `kernel` can never belong to a plugin.
  const ids = ['vorn.chat', 'vorn.work-sessions', 'kernel', 'vorn', 'vorn..a', 'vorn.2a', 'vorn.-a', 'vorn.A'];
  expect(ids.filter(isPluginId)).toEqual(['vorn.chat', 'vorn.work-sessions']);
});

test('a context key name may end in a star, and only there', () => {
  const isValid = (name: string) => ContextKeyName.safeParse(name).success;
  expect(['flag:*', '*', 'a*b', '*a'].filter(isValid)).toEqual(['flag:*', '*']);
});
