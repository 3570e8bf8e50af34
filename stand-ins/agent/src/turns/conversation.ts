import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import type { AgentMessage, AgentPart, FilePart, ReasoningPart, ToolPart } from '@vorn/agent-client';
import { startOf } from '../cutText';
import type { ConversationEntry, MediaContent, TextContent } from '../models/model';
import type { ResolvedModel } from '../models/Providers';
import type { ReadableMessages } from '../sessions/Sessions';
import type { Attachment } from '../tools/tool';

/** No single result may fill the model's context. */
const LONGEST_OUTPUT = 100_000;

const shorten = (text: string) =>
  text.length > LONGEST_OUTPUT ? `${startOf(text, LONGEST_OUTPUT)}\n(the rest is left out)` : text;

/**
 * What the model gets to see of a session's messages, of which `ids` are meant: everything since the last summary, and the
 * prompt that it answers.
 */
export function conversationOf(
  messages: ReadableMessages,
  model: ResolvedModel,
  { ids = messages.ids, promptID = '' } = {},
): ConversationEntry[] {
  const shown: AgentMessage[] = [];
  for (const message of messages.newestFirst(ids)) {
    shown.push(message);
    if (isSummary(message)) break;
  }
  shown.reverse();
  const prompt = messages.get(promptID);
  if (prompt && !shown.includes(prompt)) shown.splice(1, 0, prompt);
  return shown.flatMap((message) => entriesOf(message, model));
}

const isSummary = ({ info }: AgentMessage) =>
  info.role === 'assistant' && info.summary === true && info.finish !== undefined;

function entriesOf({ info, parts }: AgentMessage, { modelID, info: model }: ResolvedModel): ConversationEntry[] {
  const seesMedia = model.capabilities.attachment;
  if (info.role === 'user') {
    const content = parts.flatMap((part): (TextContent | MediaContent)[] => {
      if (part.type === 'text') {
        const { text, ignored, synthetic } = part;
        return ignored || text === '' ? [] : [{ type: 'text', text, ...(synthetic && { isAttached: true }) }];
      }
      return part.type === 'file' ? contentOf(part, seesMedia) : [];
    });
    return content.length > 0 ? [{ role: 'user', content }] : [];
  }

  const text = parts.flatMap((part) => (part.type === 'text' && !part.synthetic ? part.text : [])).join('\n\n');
  const tools = parts.filter((part) => part.type === 'tool');
  if (text === '' && tools.length === 0) return [];
  // A summary stands for what people said before it, so it comes from their side. One that broke off stands for nothing.
  if (info.summary === true) {
    return info.finish === undefined ? [] : [{ role: 'user', content: [{ type: 'text', text }] }];
  }
  return [
    {
      role: 'assistant',
      text,
      ...(info.modelID === modelID && reasoningIn(parts)),
      calls: tools.map(({ callID, tool, state }) => ({ callID, tool, input: state.input })),
    },
    ...tools.map((part) => resultOf(part, seesMedia)),
  ];
}

/** Thoughts go back to the model as it signed them, which one unbroken part can vouch for. */
function reasoningIn(parts: AgentPart[]) {
  const [part, ...others] = parts.filter(({ type }) => type === 'reasoning') as ReasoningPart[];
  const signature = part?.metadata?.signature;
  return part && others.length === 0 && typeof signature === 'string' && { reasoning: { text: part.text, signature } };
}

function resultOf({ callID, state }: ToolPart, seesMedia: boolean): ConversationEntry {
  if (state.status !== 'completed') {
    const output = state.status === 'error' ? shorten(state.error) : 'The call was broken off.';
    return { role: 'tool', callID, output, failed: true, media: [] };
  }
  const attached = (state.attachments ?? []).flatMap((attachment) => contentOf(attachment, seesMedia));
  return {
    role: 'tool',
    callID,
    output: shorten(typeof state.output === 'string' ? state.output : JSON.stringify(state.output)),
    failed: false,
    media: attached.filter((content) => content.type === 'media'),
  };
}

function contentOf(
  { mime, url, filename = 'file' }: Attachment | FilePart,
  seesMedia: boolean,
): (TextContent | MediaContent)[] {
  const attached = (text: string): TextContent[] => [{ type: 'text', text, isAttached: true }];
  const data = readBase64(url);
  if (data === undefined) return attached(`(The file ${filename} is not there any more.)`);
  if (mime.startsWith('text/') || mime === 'application/json') {
    const text = Buffer.from(data, 'base64').toString('utf8');
    return attached(`<file name="${filename}">\n${text}\n</file>`);
  }
  if (!seesMedia) return attached(`(The user attached ${filename}, which you cannot see.)`);
  return [{ type: 'media', mime, data, filename }];
}

function readBase64(url: string): string | undefined {
  if (url.startsWith('file:')) {
    try {
      return readFileSync(fileURLToPath(url)).toString('base64');
    } catch {
      return undefined;
    }
  }
  const [, isBase64, data = ''] = /^data:[^,]*?(;base64)?,(.*)$/s.exec(url) ?? [];
  return isBase64 ? data : Buffer.from(decodeURIComponent(data)).toString('base64');
}
