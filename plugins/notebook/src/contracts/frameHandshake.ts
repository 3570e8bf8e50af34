// The window messages between a Notebook pane and the frame in it, which shows the notebook page. The page says that it
// is there, and gets the port on which it speaks to the main process. Its colours are a matter of their own: `theme.ts`.

import { z } from 'zod';

export const NOTEBOOK_FRAME_PROTOCOL_VERSION = 1;

/** A page that can show its rail. */
export const RAIL_CAPABILITY = 'presentation.rail';

/** The document in which results run that may do anything; it has no access to the page. */
export const OUTPUT_DOCUMENT_PATH = '/output-frame.html';

/** The parameters in the address of the page. */
export const NOTEBOOK_PAGE_PARAMETERS = {
  notebookId: 'notebook_id',
  host: 'nteract-host',
  parentOrigin: 'nteract-parent-origin',
  /** The first picture already has the window's mode. */
  mode: 'mode',
} as const;

/** From the page, each time that it has no port. */
export const NotebookReadyMessage = z.object({
  type: z.literal('nteract:electron-host-ready'),
  protocolVersion: z.literal(NOTEBOOK_FRAME_PROTOCOL_VERSION),
  /** Anything but a list of words counts as none. */
  capabilities: z.array(z.unknown()).catch([]),
});
export type NotebookReadyMessage = z.infer<typeof NotebookReadyMessage>;

/** From the pane, with the port. */
export const NotebookConnectMessage = z.object({
  type: z.literal('nteract:electron-host-connect'),
  bootstrap: z.object({
    protocolVersion: z.literal(NOTEBOOK_FRAME_PROTOCOL_VERSION),
    outputDocumentUrl: z.string(),
    /** Only for a page that can show its rail. */
    presentation: z
      .object({
        rail: z.object({ visible: z.boolean(), side: z.enum(['left', 'right']), initialCollapsed: z.boolean() }),
      })
      .optional(),
  }),
});
export type NotebookConnectMessage = z.infer<typeof NotebookConnectMessage>;

/** From the page: there is a cell now, which can have the keyboard. */
export const NOTEBOOK_EDITABLE_MESSAGE = 'vorn:notebook-editable';

/** From the page: instead of cells it says why there are none. */
export const NOTEBOOK_PROBLEM_MESSAGE = 'vorn:notebook-problem';

/** From the pane: a key that was pressed for the notebook while its page had no keyboard. */
export const NOTEBOOK_TYPE_MESSAGE = 'vorn:notebook-type';
export interface NotebookTypeMessage {
  type: typeof NOTEBOOK_TYPE_MESSAGE;
  key: string;
  code: string;
  keyCode: number;
  shiftKey: boolean;
  ctrlKey: boolean;
  altKey: boolean;
  metaKey: boolean;
}

/** The same for what was pasted between the keys. */
export const NOTEBOOK_PASTE_MESSAGE = 'vorn:notebook-paste';
export interface NotebookPasteMessage {
  type: typeof NOTEBOOK_PASTE_MESSAGE;
  text: string;
}
