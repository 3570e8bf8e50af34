// The agent's notebook tools. The program copies this file to another folder, so it is one file that needs nothing
// beside it: the binding is found by its path in the environment.
import { pathToFileURL } from 'node:url';
import type * as Binding from '@vorn/notebook-client';
import { createTools } from './tools';

const { NTERACT_RUNTIMED_NODE_PATH: bindingPath, RUNTIMED_SOCKET_PATH: socketPath } = process.env;

export default {
  id: 'notebooks',
  server() {
    if (!bindingPath || !socketPath) return {};
    let binding: Promise<typeof Binding> | undefined;
    const open = async (notebookId: string) => {
      binding ??= import(/* @vite-ignore */ pathToFileURL(bindingPath).href) as Promise<typeof Binding>;
      return (await binding).openNotebook(notebookId, { socketPath, peerLabel: 'vorn-agent' });
    };
    return { tool: createTools(open) };
  },
};
