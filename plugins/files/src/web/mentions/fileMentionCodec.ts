/*
 * Writes a mentioned path into prompt text as `@/path`, in quotes if it has a space or a quote,
 * and splits such text into plain and mention parts again.
 */
import { lastPathSegment } from '@vorn/plugin-work-sessions/contracts';

export type FileMentionPart =
  | { kind: 'text'; text: string }
  | { kind: 'mention'; type: 'file'; id: string; label: string };

const MENTION = /@(?:(\/[^\s"@]+)|"(\/(?:[^"\\]|\\.)+)")/gsu;

/** How the agent reads a file or folder that somebody has mentioned, and the way back. */
export const fileMentionCodec = {
  serialize({ id }: { id: string }): string {
    const path = id.startsWith('/') ? id : `/${id}`;
    return /[\s"]/.test(path) ? `@"${path.replaceAll('"', '\\"')}" ` : `@${path} `;
  },

  parse(text: string): FileMentionPart[] {
    const parts: FileMentionPart[] = [];
    let end = 0;
    const addText = (until: number) => {
      if (until > end) parts.push({ kind: 'text', text: text.slice(end, until) });
    };
    for (const { 0: match, 1: plain, 2: quoted = '', index } of text.matchAll(MENTION)) {
      // Both groups hold the leading slash, which `slice(1)` drops: `@/src/app.py` gives the id
      // `src/app.py`, and the absolute `/w/app/x` comes back as `w/app/x`.
      const id = (plain ?? quoted.replaceAll('\\"', '"')).slice(1);
      addText(index);
      parts.push({ kind: 'mention', type: 'file', id, label: lastPathSegment(id) });
      end = index + match.length;
    }
    addText(text.length);
    return parts;
  },
};
