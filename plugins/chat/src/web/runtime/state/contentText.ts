/*
 * Turns message parts of differing shapes into plain text, joined by newlines, and strips empty
 * lines from the ends of a text. A part of an unknown type still takes up an empty line.
 */
import { dataUrlOf } from '../attachments/mediaTypes';

interface LoosePart {
  type: string;
  text?: string;
  image?: string;
  filename?: string;
  data?: unknown;
  url?: string;
  mimeType?: string;
  mime?: string;
  sourceType?: string;
  state?: { input?: unknown };
}

function lineOf(part: LoosePart): string {
  switch (part.type) {
    case 'text':
      return part.text ?? '';
    case 'image':
      return part.filename ?? dataUrlOf(part.image ?? '', 'image/png');
    case 'file':
      // The name wins over the content. Without one, data that is no string gives way to the url,
      // and data of the source type id is shown as it stands.
      if (part.filename) return part.filename;
      if (typeof part.data !== 'string') return part.url ?? '';
      return part.sourceType === 'id' ? part.data : dataUrlOf(part.data, part.mimeType ?? 'application/octet-stream');
    case 'tool':
      return JSON.stringify(part.state?.input ?? {});
    default:
      return '';
  }
}

/** The parts as one text, a line for each. */
export const contentTextOf = (parts: readonly object[]): string =>
  parts.map((part) => lineOf(part as LoosePart)).join('\n');

/** Without the empty lines around it. The first line keeps its indentation. */
export const withoutEmptyEnds = (text: string): string => text.replace(/^\s*\n/, '').trimEnd();
