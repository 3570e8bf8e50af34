// The faults that a prompt can ask for, as "fault busy" or, for the first three tries, "fault busy 3".
import type { Question } from './formats/Format';
import { faultIn } from './player';
import { Refusal } from './Refusal';

export const overloaded = (): Refusal =>
  new Refusal(503, 'The engine is currently overloaded, please try again later.');

/** As an answer. */
const REFUSALS = {
  busy: () => new Refusal(429, 'Rate limit reached for requests. Please try again in 2s.', { retryAfter: 2 }),
  full: () => new Refusal(529, 'Overloaded'),
  down: overloaded,
  failed: () => new Refusal(500, 'The server had an error while processing your request.'),
  /** How Groq calls it when its model wrote a call badly. */
  miscall: () =>
    new Refusal(
      400,
      "Failed to call a function. Please adjust your prompt. See 'failed_generation' for more details.",
      {
        code: 'tool_use_failed',
      },
    ),
  unpaid: () => new Refusal(402, 'Insufficient Balance'),
  /** How OpenAI calls an empty account. */
  spent: () =>
    new Refusal(429, 'You exceeded your current quota, please check your plan and billing details.', {
      type: 'insufficient_quota',
      code: 'insufficient_quota',
    }),
};
/** Worded by the provider, after the answer has begun, or with the end of the connection. */
const OTHERS = [
  'context',
  'page',
  'overloaded',
  'late',
  'garbled',
  'cut',
  'unended',
  'reset',
  'hangup',
  'silent',
  'stuck',
] as const;

export type Fault = keyof typeof REFUSALS | (typeof OTHERS)[number];

const isRefusal = (name: string): name is keyof typeof REFUSALS => Object.hasOwn(REFUSALS, name);
const isFault = (name: string): name is Fault => isRefusal(name) || OTHERS.some((other) => other === name);

/** Each fault stays for the tries that the prompt names, otherwise for one. */
export class Faults {
  readonly #tries = new Map<string, number>();

  /** The fault that this request runs into. */
  next(provider: string, { conversation, system }: Question): Fault | undefined {
    const [name = '', times = '1'] = faultIn(conversation)?.split(/\s+/) ?? [];
    if (!isFault(name)) return undefined;
    const key = JSON.stringify([provider, system, conversation]);
    const tried = this.#tries.get(key) ?? 0;
    this.#tries.set(key, tried + 1);
    return name === 'context' || times === 'always' || tried < Number(times) ? name : undefined;
  }
}

export const refusalOf = (fault: Fault | undefined): Refusal | undefined =>
  fault && isRefusal(fault) ? REFUSALS[fault]() : undefined;

/** Changes the frames of an answer. */
export function spoil(fault: Fault | undefined, frames: readonly string[], lateError: string): readonly string[] {
  const half = frames.slice(0, Math.ceil(frames.length / 2));
  if (fault === 'overloaded') return [lateError];
  if (fault === 'late') return [...half, lateError];
  if (fault === 'stuck') return half;
  if (fault === 'cut' || fault === 'reset') return [...half.slice(0, -1), half.at(-1)?.slice(0, -20) ?? ''];
  if (fault === 'unended') return [...frames.slice(0, -1), `${frames.at(-1)?.trimEnd()}\n`];
  if (fault === 'garbled') return [...half, 'data: {"this is": no JSON\n\n', ...frames.slice(half.length)];
  return frames;
}
