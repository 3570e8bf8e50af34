import { isRecord } from '@vorn/kernel';
import type { PartWithFile } from '../../runtime/attachments/largeFiles';
import { asText } from '../../../shared/text';
import { baseNameOf, imageMimeOfPath } from './imageFiles';

const MOST_TILES = 12;
const PATH_FIELDS = ['file_path', 'filePath', 'path', 'file'];

/** A picture in the workspace. The revision changes when the file may have. */
export interface SavedImage {
  path: string;
  revision: string;
}

type ServerParts = readonly unknown[] | undefined;

const inputOf = (part: Record<string, unknown>): unknown => (isRecord(part.state) ? part.state.input : undefined);

function pathOfCall(part: Record<string, unknown>): string | undefined {
  const input = inputOf(part);
  return isRecord(input) ? PATH_FIELDS.map((field) => asText(input[field])).find((path) => path !== '') : undefined;
}

/** The pictures that the agent's tools wrote in a turn, and how many more there are than can be shown. */
export function imagesSavedInTurn(serverParts: ServerParts): { images: SavedImage[]; more: number } {
  const parts = (serverParts ?? []).filter(isRecord);
  let inputs: string | undefined;
  // Asked with every word of the agent, so the calls are only read when there is a picture to look for.
  const isNamed = (path: string) => {
    inputs ??= parts
      .filter(({ type }) => type === 'tool')
      .map((part) => JSON.stringify(inputOf(part) ?? ''))
      .join('\n');
    return inputs.includes(baseNameOf(path));
  };
  const revisions = new Map<string, string>();
  const enter = (path: string, revision: unknown) => {
    if (imageMimeOfPath(path)) revisions.set(path, asText(revision));
  };
  for (const part of parts) {
    if (part.type === 'patch' && Array.isArray(part.files)) {
      // Files also change by other hands while the agent works.
      const named = part.files.map(asText).filter((path) => imageMimeOfPath(path) && isNamed(path));
      for (const path of named) enter(path, part.hash);
    }
    const isWrite = part.type === 'tool' && (part.tool === 'write' || part.tool === 'edit');
    if (isWrite && isRecord(part.state) && part.state.status === 'completed') {
      enter(pathOfCall(part) ?? '', part.callID);
    }
  }
  const all = [...revisions].map(([path, revision]) => ({ path, revision }));
  return { images: all.slice(0, MOST_TILES), more: Math.max(0, all.length - MOST_TILES) };
}

/** Whether one path is the other, or ends like it: the agent writes some from the workspace folder on. */
const isSameFile = (one: string, other: string) =>
  one === other || one.endsWith(`/${other}`) || other.endsWith(`/${one}`);

export interface ToolImage extends PartWithFile {
  url: string;
  filename?: string;
}

const callsIn = new WeakMap<readonly unknown[], ReadonlyMap<unknown, Record<string, unknown>>>();

/** The files that a call answered. A long turn has hundreds of calls, and each is asked whenever one changes. */
export function attachmentsOf(serverParts: ServerParts, callId: string): readonly unknown[] | undefined {
  const { state } = callOf(serverParts, callId) ?? {};
  return isRecord(state) && Array.isArray(state.attachments) ? state.attachments : undefined;
}

function callOf(serverParts: ServerParts, callId: string): Record<string, unknown> | undefined {
  if (!serverParts) return undefined;
  let calls = callsIn.get(serverParts);
  if (!calls) {
    const tools = serverParts.filter(isRecord).filter(({ type }) => type === 'tool');
    calls = new Map(tools.map((part) => [part.callID ?? part.id, part]));
    callsIn.set(serverParts, calls);
  }
  return calls.get(callId);
}

/** The pictures that a call answered. One that the agent saved and then looked at stands among the saved ones. */
export function toolImageAttachments(serverParts: ServerParts, callId: string): ToolImage[] {
  const images = (attachmentsOf(serverParts, callId) ?? [])
    .filter(isRecord)
    .filter(({ url, mime }) => asText(url) !== '' && asText(mime).startsWith('image/'))
    .map(({ url, filename, file }) => ({
      url: asText(url),
      ...(asText(filename) !== '' && { filename: asText(filename) }),
      ...(file instanceof File && { file }),
    }));
  const path = images.length > 0 ? pathOfCall(callOf(serverParts, callId) ?? {}) : undefined;
  const isSaved =
    path !== undefined && imagesSavedInTurn(serverParts).images.some((saved) => isSameFile(saved.path, path));
  return isSaved ? [] : images;
}
