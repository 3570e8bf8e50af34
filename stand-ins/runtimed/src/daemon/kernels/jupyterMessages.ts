// Messages as kernels understand them: parts of JSON after a mark, with a signature over them.
import { createHmac, randomUUID } from 'node:crypto';
import { withoutNaN } from '../pythonJson';

export interface KernelMessage {
  header: { msg_id: string; msg_type: string };
  parent_header: { msg_id?: string };
  content: Record<string, unknown>;
}

const MARK = '<IDS|MSG>';

export function encodeMessage(key: string, session: string, type: string, content: object) {
  const id = randomUUID();
  const header = {
    msg_id: id,
    msg_type: type,
    session,
    username: 'notebook',
    date: new Date().toISOString(),
    version: '5.3',
  };
  const parts = [header, {}, {}, content].map((part) => JSON.stringify(part));
  return { id, parts: [MARK, sign(key, parts), ...parts] };
}

const contentStart = (parts: Buffer[]) => parts.findIndex((part) => part.toString() === MARK) + 1;

/** What it is and whom it answers, without the rest, which may be long. It may be anybody's. */
export function glanceAt(parts: Buffer[]): { type?: unknown; parentId?: unknown } {
  const start = contentStart(parts);
  try {
    const [header, parent] = parts.slice(start + 1, start + 3).map((part) => JSON.parse(part.toString()));
    return { type: header.msg_type, parentId: parent.msg_id };
  } catch {
    return {};
  }
}

/** Undefined for what this key did not sign. */
export function decodeMessage(key: string, parts: Buffer[]): KernelMessage | undefined {
  const start = contentStart(parts);
  const [signature, ...signed] = parts.slice(start, start + 5);
  if (start === 0 || signed.length < 4 || signature?.toString() !== sign(key, signed)) return undefined;
  const [header, parent, , content] = signed.map((part) => parse(part.toString()));
  return { header, parent_header: parent, content };
}

const parse = (json: string) => JSON.parse(/NaN|Infinity/.test(json) ? withoutNaN(json) : json);

function sign(key: string, parts: (string | Buffer)[]): string {
  const hmac = createHmac('sha256', key);
  for (const part of parts) hmac.update(part);
  return hmac.digest('hex');
}
