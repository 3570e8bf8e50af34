import type { ThreadMessage } from '@assistant-ui/react';
import { textOfMessage } from '../../runtime/messages/DistantMessage';
import { isSameList } from '../../runtime/state/isSameList';
import { markdownWords } from '../../parts/code/markdownWords';

/** One turn of the conversation: what the person said, and its answer. */
export interface MapEntry {
  /** Of the turn's first message. */
  id: string;
  title: string;
  preview: string;
}

const TITLE_LENGTH = 72;
const PREVIEW_LENGTH = 240;

function cleanLines(message: ThreadMessage): string[] {
  const text = textOfMessage(message);
  // More than enough for a preview, of answers that may be long.
  const words = message.role === 'assistant' ? markdownWords(text.slice(0, 4 * PREVIEW_LENGTH)) : text;
  return words.split('\n').flatMap((line) => line.replace(/^[\s#>*`-]+/, '').trim() || []);
}

export function cutAtWord(text: string, length: number): string {
  if (text.length <= length) return text;
  const start = text.slice(0, length);
  const end = start.lastIndexOf(' ');
  return end > length / 2 ? start.slice(0, end) : start;
}

/** What a message without words is called. */
export function fallbackTurnTitle({ role, content, attachments = [] }: ThreadMessage): string {
  const calls = content.flatMap((part) => (part.type === 'tool-call' ? part.toolName : []));
  if (calls.length > 0) return calls.length === 1 ? (calls[0] ?? '') : `${calls.length} tool calls`;
  if (content.some(({ type }) => type === 'reasoning')) return 'Reasoning';
  const types = [...content, ...attachments].flatMap(({ type }) => (type === 'text' ? [] : type));
  if (types.includes('image')) return 'Image';
  if (types.includes('file')) return 'File';
  if (types.length > 0) return 'Attachment';
  return role === 'user' ? 'Message' : 'Response';
}

/** There may be thousands of turns, and few are ever looked at: each reads its words only then. */
class Entry implements MapEntry {
  readonly #head: ThreadMessage;
  readonly #members: readonly ThreadMessage[];
  #title: string | undefined;
  #preview: string | undefined;

  constructor(head: ThreadMessage, members: readonly ThreadMessage[]) {
    this.#head = head;
    this.#members = members;
  }

  get id(): string {
    return this.#head.id;
  }

  get title(): string {
    return (this.#title ??= this.#line || fallbackTurnTitle(this.#head));
  }

  get preview(): string {
    return (this.#preview ??= this.#readPreview());
  }

  get #line(): string {
    return cutAtWord(cleanLines(this.#head)[0] ?? '', TITLE_LENGTH);
  }

  #readPreview(): string {
    const answer = this.#members
      .slice(1)
      .map(cleanLines)
      .find((lines) => lines.length > 0);
    const [first = '', ...others] = answer ? [] : cleanLines(this.#head);
    return (answer ?? [first.slice(this.#line.length), ...others]).join(' ').trim().slice(0, PREVIEW_LENGTH);
  }
}

export interface ConversationTurns {
  entries: readonly MapEntry[];
  /** The turn of each message, by the message's id. */
  turnOf: ReadonlyMap<string, string>;
}

interface Turn {
  members: readonly ThreadMessage[];
  entry: MapEntry;
}

const isSameEntry = (one: MapEntry, other: MapEntry) => one.title === other.title && one.preview === other.preview;

/** The thread numbers its messages: each is a new object once an earlier one that somebody looks at has joined them. */
const hasSameContent = (one: readonly ThreadMessage[], other: readonly ThreadMessage[]) =>
  one.length === other.length &&
  one.every(({ id, content }, index) => id === other[index]?.id && content === other[index].content);

/** Parts a chat into its turns. What did not change stays the same: words that stream in change one turn at most. */
export function createTurnList(): (
  earlier: readonly ThreadMessage[],
  messages: readonly ThreadMessage[],
) => ConversationTurns {
  let read: readonly (readonly ThreadMessage[])[] = [];
  let newest: Turn | undefined;
  let known = new Map<string, Turn>();
  let last: ConversationTurns = { entries: [], turnOf: new Map() };

  function toTurn(members: readonly ThreadMessage[]): Turn | undefined {
    const [head] = members;
    if (!head) return undefined;
    const before = known.get(head.id);
    if (before && isSameList(before.members, members)) return before;
    const entry = new Entry(head, members);
    return { members, entry: before && isSameEntry(before.entry, entry) ? before.entry : entry };
  }

  /** Whether nothing has changed but the last message, and that in no way that the map shows. */
  function hasOnlyGrown([earlier, messages = []]: readonly (readonly ThreadMessage[])[]): boolean {
    const [earlierBefore, before = []] = read;
    const message = messages.at(-1);
    const isGrown = earlier === earlierBefore && message !== undefined && message.id === before.at(-1)?.id;
    if (!isGrown || !newest || newest.members.at(-1) !== before.at(-1)) return false;
    if (!hasSameContent(before.slice(0, -1), messages.slice(0, -1))) return false;
    const turn = toTurn(newest.members.with(-1, message));
    if (turn?.entry !== newest.entry) return false;
    known.set(turn.entry.id, turn);
    newest = turn;
    return true;
  }

  return (earlier, messages) => {
    if (read[0] === earlier && hasSameContent(read[1] ?? [], messages)) return last;
    const lists = [earlier, messages];
    const isShown = hasOnlyGrown(lists);
    read = lists;
    if (isShown) return last;
    const runs: ThreadMessage[][] = [];
    for (const message of lists.flat()) {
      const run = runs.at(-1);
      if (message.role === 'user' || (message.role === 'assistant' && !run)) runs.push([message]);
      else if (message.role === 'assistant') run?.push(message);
    }
    const turns = runs.flatMap((run) => toTurn(run) ?? []);
    known = new Map(turns.map((turn) => [turn.entry.id, turn]));
    newest = turns.at(-1);

    const ids = turns.flatMap(({ members, entry }) => members.map(({ id }) => [id, entry.id] as const));
    const isSameTurns = ids.length === last.turnOf.size && ids.every(([id, turn]) => last.turnOf.get(id) === turn);
    const entries = turns.map(({ entry }) => entry);
    const isSame = isSameList(last.entries, entries);
    if (!isSame || !isSameTurns) {
      last = { entries: isSame ? last.entries : entries, turnOf: isSameTurns ? last.turnOf : new Map(ids) };
    }
    return last;
  };
}
