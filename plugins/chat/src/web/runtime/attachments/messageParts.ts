/*
 * Turns a message of the chat into the parts that the agent server takes. partsOfMessage first
 * puts the message's own parts and those of its attachments into one list, and toPromptParts then
 * translates each and drops those without a form. The name and type that the first step adds to
 * attached parts are what the second one reads.
 */
import type { PromptPart } from '@vorn/agent-client';
import type { AppendMessage, ThreadUserMessagePart } from '@assistant-ui/react';
import type { PartWithFile } from './largeFiles';
import { dataUrlOf, imageMediaType, mediaTypeOfDataUrl, OCTET_STREAM } from './mediaTypes';

type UserContent = Pick<AppendMessage, 'content' | 'attachments'>;
type WithType = ThreadUserMessagePart & PartWithFile & { contentType?: string };

/** The message's own parts, then those of its attachments under their names. */
export function partsOfMessage({ content, attachments = [] }: UserContent): ThreadUserMessagePart[] {
  const attached = attachments.flatMap(({ name, contentType, content: parts }) =>
    parts.map(
      (part): WithType =>
        ({
          ...part,
          ...(!('filename' in part && part.filename) && name && { filename: name }),
          ...(contentType && { contentType }),
        }) as WithType,
    ),
  );
  return [...(content as readonly ThreadUserMessagePart[]), ...attached];
}

/** What the agent server gets for one part, or undefined for a part that it has no form for. */
function toPromptPart(part: WithType): (PromptPart & PartWithFile) | undefined {
  // The file has to go along: where there is one, the URL only names its bytes.
  const copy = part.file && { file: part.file };
  switch (part.type) {
    case 'text':
      return { type: 'text', text: part.text };
    case 'image': {
      // The name of a large picture shows no type, so without contentType the result would be
      // image/png.
      const mime = imageMediaType(part.image, part.contentType);
      const { filename } = part;
      return { type: 'file', mime, url: dataUrlOf(part.image, mime), ...(filename && { filename }), ...copy };
    }
    case 'file': {
      const { data, filename, mimeType, sourceType } = part as typeof part & { sourceType?: string };
      // An empty type counts as none here, which `??` would let through.
      const mime = mimeType || mediaTypeOfDataUrl(data) || OCTET_STREAM;
      // An id is no data, and dataUrlOf would wrap it as base64. A `blob:` name parses as a URL
      // and stays.
      const url = sourceType === 'id' ? data : dataUrlOf(data, mime);
      return { type: 'file', mime, url, ...(filename && { filename }), ...copy };
    }
    default:
      return undefined;
  }
}

export const toPromptParts = (parts: readonly ThreadUserMessagePart[]): PromptPart[] =>
  parts.map(toPromptPart).filter((part) => part !== undefined);
