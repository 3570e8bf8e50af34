/*
 * Turns a model's answer, as it streams in, into the parts of one message and passes each change
 * to the shared sessions. At most one text or reasoning part is open at a time: `write` opens and
 * grows it, and `endText` stores it with its end time. Another kind of text or a tool call closes
 * it first. Text, reasoning and file parts are also remembered, so that `beginAnew` can take them
 * back.
 */
import type { AgentPart, AssistantMessageInfo, ReasoningPart, TextPart, ToolPart, ToolState } from '@vorn/agent-client';
import { growText } from '../growText';
import { createId } from '../ids';
import type { ToolCall } from '../models/model';
import type { Sessions } from '../sessions/Sessions';

/**
 * Omits the fields from each kind of part on its own; a plain `Omit` on the union would keep only
 * the fields that all kinds share.
 */
type NewPart = AgentPart extends infer Part
  ? Part extends AgentPart
    ? Omit<Part, 'id' | 'messageID' | 'sessionID'>
    : never
  : never;

const PULSE_MS = 1000;

/** Writes one message of the agent while it comes in. */
export class ReplyWriter {
  readonly #sessions: Sessions;
  #info: AssistantMessageInfo;
  #open: TextPart | ReasoningPart | undefined;
  /** All that the model has said. */
  readonly #answer: AgentPart[] = [];

  constructor(sessions: Sessions, info: AssistantMessageInfo) {
    this.#sessions = sessions;
    this.#info = info;
    sessions.putInfo(info);
    // Ends itself at the first tick after `completed` is set, and does not keep the process alive
    // until then.
    const pulse = setInterval(() => {
      if (this.#info.time.completed === undefined) sessions.touch(this.#info);
      else clearInterval(pulse);
    }, PULSE_MS).unref();
  }

  get info(): AssistantMessageInfo {
    return this.#info;
  }

  update(changes: Partial<AssistantMessageInfo>): void {
    this.#info = { ...this.#info, ...changes };
    this.#sessions.putInfo(this.#info);
  }

  add(part: NewPart): AgentPart {
    const { id: messageID, sessionID } = this.#info;
    const added = { ...part, id: createId('prt'), messageID, sessionID } as AgentPart;
    if (/^(text|reasoning|file)$/.test(added.type)) this.#answer.push(added);
    this.#sessions.putPart(added);
    return added;
  }

  /** Text of one kind goes on in the same part until something else comes. */
  write(type: 'text' | 'reasoning', text: string): void {
    if (this.#open?.type !== type) {
      this.endText();
      // A copy, so that growing the text leaves the added part as it was.
      this.#open = { ...(this.add({ type, text: '', time: { start: Date.now() } }) as TextPart | ReasoningPart) };
    }
    this.#open.text = growText(this.#open.text, text);
    this.#sessions.appendText(this.#open, text);
  }

  /** Thoughts may have no words, and their model wants them back all the same. */
  end(type: 'text' | 'reasoning', metadata: Record<string, unknown> | undefined): void {
    // Without metadata there is nothing to hand back, so no empty part is made.
    if (type === 'reasoning' && metadata && this.#open?.type !== type) {
      this.endText();
      const now = Date.now();
      this.add({ type, text: '', metadata, time: { start: now, end: now } });
    } else if (this.#open?.type === type) {
      this.endText(metadata);
    }
  }

  /** The text that has come in were these thoughts. */
  turnIntoThoughts(text: string, metadata: Record<string, unknown> | undefined): void {
    const written = this.#open;
    const now = Date.now();
    const time = { start: written?.time?.start ?? now, end: now };
    // Dropped without `endText`, which would store the part just before it is removed. Its start
    // lives on: opened at 1000 and turned at 4000, the thoughts span 1000 to 4000.
    this.#open = undefined;
    if (written) this.remove(written);
    if (text.trim() !== '') this.add({ type: 'reasoning', text, time, ...(metadata && { metadata }) });
  }

  endText(metadata?: Record<string, unknown>): void {
    if (!this.#open) return;
    const { time, ...part } = this.#open;
    this.#open = undefined;
    this.#sessions.putPart({ ...part, ...(metadata && { metadata }), time: { start: time!.start, end: Date.now() } });
  }

  /** What has come of the answer comes again. */
  beginAnew(): void {
    this.#open = undefined;
    // `splice(0)` also empties the list, so a further new start removes only what came since.
    for (const part of this.#answer.splice(0)) this.remove(part);
  }

  addCall({ callID, tool, input, metadata }: ToolCall): ToolPart {
    this.endText();
    const state = { status: 'pending' as const, input };
    return this.add({ type: 'tool', callID, tool, state, ...(metadata && { metadata }) }) as ToolPart;
  }

  showState(part: ToolPart, state: ToolState): void {
    // The state replaces the earlier one whole, so callers repeat what should stay, such as the
    // input.
    this.#sessions.putPart({ ...part, state });
  }

  remove(part: AgentPart): void {
    this.#sessions.removePart(part);
  }
}
