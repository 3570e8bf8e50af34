/*
 * Answers what a notebook page asks of the program: answerPage looks the method up in a table and
 * calls its handler with the connection's target and the raw parameters. Parameters arrive as
 * unknown, so the handlers test the shape of what they read. Handlers for the save dialog and for
 * failed saves steer the target's PendingSave, on which the asker of the save waits. A result may
 * be a promise, and a refusal is a thrown error.
 */
import { randomUUID } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { homedir, userInfo } from 'node:os';
import { basename } from 'node:path';
import { FileFilter, ifMissing } from '@vorn/kernel';
import { replaceFile } from '@vorn/kernel/files';
import { writeProblemOf } from '@vorn/notebook-client';
import { z } from 'zod';
import type { FileDialogOptions, NotebookHostAdapter } from './createNotebookHostAdapter';
import type { NotebookRelay } from './NotebookRelay';
import type { PendingSave } from './PendingSave';
import { readPicture } from './readPicture';

const MAX_SPECS = 500;
const MAX_SPEC_LENGTH = 512;

/** What a page's requests reach of its connection. */
export interface PageRequestTarget {
  relay: NotebookRelay;
  title: string;
  path: string | undefined;
  /** The folder in which its session works. */
  workspace: string | undefined;
  /** Where a notebook without a file is saved at first. */
  saveFolder: string | undefined;
  pendingSave: PendingSave;
  adapter: NotebookHostAdapter;
  isDaemonThere(): Promise<boolean>;
  reconnect(): Promise<void>;
  checkTyposquats(specs: string[]): unknown;
  applyTitle(title: string): void;
  applyPath(path: string): void;
}

/**
 * Both limits are inclusive, and one breach refuses the whole list: 500 specs of 512 characters
 * pass, a 501st or a single spec of 513 does not.
 */
const NotebookSpecs = z.object({ packages: z.array(z.string().max(MAX_SPEC_LENGTH)).max(MAX_SPECS) });

/** Keeps what is well formed. */
function dialogOptions(params: unknown): FileDialogOptions {
  const { defaultPath, filters } = (params ?? {}) as { defaultPath?: unknown; filters?: unknown };
  // Each field is judged by itself. A malformed filter becomes an empty array, which flatMap
  // drops, so of two filters with one broken the good one stays.
  return {
    ...(typeof defaultPath === 'string' && { defaultPath }),
    ...(Array.isArray(filters) && { filters: filters.flatMap((filter) => FileFilter.safeParse(filter).data ?? []) }),
  };
}

/**
 * Missing parameters and values of another type both give undefined. An empty string is still a
 * string and is returned.
 */
const textIn = (params: unknown, name: string): string | undefined => {
  const value = (params as Record<string, unknown> | null | undefined)?.[name];
  return typeof value === 'string' ? value : undefined;
};

/**
 * Returns the function that throws, so a refusal can stand in the table like a handler. Inside an
 * expression, as for the blob port, it is called on the spot.
 */
const refuse = (sentence: string) => () => {
  throw new Error(sentence);
};
/**
 * The page's call succeeds with undefined, and nothing changes.
 */
const acceptWithoutEffect = () => undefined;
const OUTSIDE = refuse('Opening a notebook outside its Vorn Zudovuz side panel is unavailable.');

/** What the runtime tells of a notebook, under the names that pages know. */
export function readyInformation({ info }: NotebookRelay): Record<string, unknown> {
  const information = {
    notebook_id: info.notebookId,
    cell_count: info.cellCount,
    needs_trust_approval: info.needsTrustApproval,
    ephemeral: info.ephemeral,
    notebook_path: info.notebookPath ?? null,
    runtime: info.runtime,
    actor_label: info.actorLabel,
    connection_scope: info.connectionScope,
    keyed_doc_kinds: info.keyedDocKinds.length > 0 ? info.keyedDocKinds : undefined,
    comments_doc_id: info.commentsDocId ?? null,
    comments_notebook_ref: info.commentsNotebookRef,
  };
  // Fields that are undefined are dropped, while null stays: a notebook without a file has
  // notebook_path null, but an empty keyedDocKinds leaves no key at all.
  return Object.fromEntries(Object.entries(information).filter(([, value]) => value !== undefined));
}

type Request = (target: PageRequestTarget, params: unknown) => unknown;

/** What a notebook page may ask of the program, by method. */
const requests: Readonly<Record<string, Request>> = {
  'daemon.isConnected': (target) => target.isDaemonThere(),
  'daemon.reconnect': (target) => target.reconnect(),
  'daemon.getInfo': ({ relay: { info } }) => ({
    version: info.daemonVersion ?? 'unknown',
    socket_path: info.socketPath,
    is_dev_mode: info.isDevMode,
  }),
  'daemon.getReadyInfo': ({ relay }) => readyInformation(relay),
  'blobs.getPort': ({ relay }) => relay.info.blobPort ?? refuse('The runtime daemon has no blob server.')(),
  'deps.checkTyposquats'(target, params) {
    const specs = NotebookSpecs.safeParse(params).data;
    if (specs) return target.checkTyposquats(specs.packages);
    throw new Error(
      `deps.checkTyposquats requires packages: string[] (at most ${MAX_SPECS} specs of ${MAX_SPEC_LENGTH} characters).`,
    );
  },
  'notebook.applyPathChanged'(target, params) {
    const path = textIn(params, 'path');
    if (path !== undefined) target.applyPath(path);
  },
  'notebook.saved'({ adapter }, params) {
    const path = textIn(params, 'path');
    if (path !== undefined) adapter.noteEdit(path);
  },
  'notebook.readPicture'({ path, workspace }, params) {
    const picture = textIn(params, 'path');
    // Pictures are looked up from the notebook's own path, so a notebook that has none yet gets
    // null.
    return path && picture ? readPicture(path, picture, workspace) : null;
  },
  /** The runtime is gone: what it would have kept waits for the next one. */
  async 'notebook.keepUnsent'({ relay }, params) {
    const { unsent } = (params ?? {}) as { unsent?: unknown };
    // Anything but bytes is ignored without an error.
    if (!(unsent instanceof Uint8Array)) return;
    const { unsentFile } = relay.info;
    try {
      const before = await readFile(unsentFile).catch(ifMissing(undefined));
      const { joinUnsent } = await import('@vorn/notebook-client/protocol');
      // Bytes kept earlier are joined with the new ones, as replacing the file with the new ones
      // alone would lose the others. With nothing kept before, the page's bytes are written as
      // they are.
      await replaceFile(unsentFile, Buffer.from(before ? joinUnsent(before, unsent) : unsent));
    } catch (error) {
      throw new Error(writeProblemOf(error), { cause: error });
    }
  },
  /** Of a save that the page was asked for. That it went well the title tells. */
  'notebook.saveFailed'({ pendingSave }, params) {
    const reason = textIn(params, 'reason');
    // Only a literal true is passed on as a conflict; other values leave the field out.
    const { conflict } = (params ?? {}) as { conflict?: unknown };
    pendingSave.settle({
      outcome: 'failed',
      ...(reason !== undefined && { reason }),
      ...(conflict === true && { conflict }),
    });
  },
  'notebook.getDefaultSaveDirectory': ({ saveFolder, adapter }) =>
    saveFolder ?? adapter.defaultSaveDirectory() ?? homedir(),
  'notebook.openInNewWindow': OUTSIDE,
  'notebook.openHostedInNewWindow': OUTSIDE,
  'notebook.cloneToEphemeral': refuse('Cloning the sidecar notebook is not supported by this host.'),
  'window.getTitle': ({ title }) => title,
  'window.setTitle'(target, params) {
    const title = textIn(params, 'title');
    if (title !== undefined) target.applyTitle(title);
  },
  'window.setTheme': acceptWithoutEffect,
  'system.getGitInfo': () => null,
  'system.getUsername': () => userInfo().username,
  'system.getFontFamilies': () => [],
  'dialog.openFile': ({ adapter }, params) => adapter.openFile(dialogOptions(params)),
  async 'dialog.saveFile'({ adapter, pendingSave }, params) {
    // The confirmation timer stops while the dialog is open. A chosen path starts it anew with the
    // full 30 seconds for the page to finish saving, and a cancelled dialog settles the save at
    // once. If no save is pending, these calls change nothing.
    pendingSave.rest();
    const path = await adapter.saveFile(dialogOptions(params));
    if (path === null) pendingSave.settle({ outcome: 'cancelled' });
    else pendingSave.expectConfirmation();
    return path;
  },
  async 'externalLinks.open'({ adapter }, params) {
    const url = textIn(params, 'url');
    // A missing address, a refused one and one that could not be opened all end in the same error.
    if (url === undefined || !(await adapter.openLink(url))) {
      throw new Error('The external URL was rejected by the host.');
    }
  },
  'updater.check': () => ({ status: 'idle', version: null, error: null }),
  'updater.beginUpgrade': acceptWithoutEffect,
  'settings.getSynced': () => ({}),
  'settings.setSynced': acceptWithoutEffect,
  'settings.openWindow': acceptWithoutEffect,
  'settings.rotateInstallId': () => randomUUID(),
  'relay.prepareSync': acceptWithoutEffect,
  'relay.notifySyncReady': acceptWithoutEffect,
};

export function answerPage(target: PageRequestTarget, method: string, params: unknown): unknown {
  // Looks at own keys only, so that an inherited name such as "toString" is not taken for a
  // method.
  const request = Object.hasOwn(requests, method) ? requests[method] : undefined;
  if (!request) throw new Error(`This host does not support "${method}".`);
  return request(target, params);
}

/**
 * Star and space belong together: "* a.ipynb" is read as "a.ipynb" with changes, while "*a" is a
 * title as it stands.
 */
const UNSAVED_MARK = '* ';

/** A page marks the title of a notebook with unsaved changes. */
export const readTitle = (text: string): { title: string; dirty: boolean } =>
  text.startsWith(UNSAVED_MARK)
    ? { title: text.slice(UNSAVED_MARK.length), dirty: true }
    : { title: text, dirty: false };

/**
 * "/x/a.ipynb" gives "a.ipynb"; the extension stays.
 */
export const titleOfPath = (path: string): string => basename(path);
