import type { MarkdownContext } from '@vorn/plugin-chat/contracts';
import { createContext } from 'react';

/** Where the chat works, for links, paths and pictures in its words. */
export const ChatMarkdownContext = createContext<MarkdownContext>({ workSessionId: '', workspaceFolders: [] });
