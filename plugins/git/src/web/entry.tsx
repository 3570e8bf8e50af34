import { definePlugin } from '@vorn/kernel';
import { windowObject } from '../contracts';
import { createGitQueryClient } from './queries/gitQueries';
import { startGitWindow } from './startGitWindow';

export const gitWebPlugin = definePlugin({
  register(sdk) {
    const queries = createGitQueryClient();
    sdk.domainObjects.provide(windowObject, (context) => {
      context.onDispose(() => queries.clear());
      return { initialState: {}, methods: {}, start: () => startGitWindow(context, queries) };
    });
  },
});
