import type { SessionStatus, TokenUsage } from '@vorn/agent-client';
import { isRecord } from '../config/configFile';
import { growText } from '../growText';
import { ModelCallError } from '../models/model';
import type { FinishReason, ModelRequest, ModelStream, TokenCounts, ToolCall } from '../models/model';
import { wait } from '../wait';
import type { ReplyWriter } from './ReplyWriter';

const LAST_FAILURE = 6;
const FIRST_PAUSE_MS = 2000;
const LONGEST_PAUSE_MS = 30_000;

/** Where nobody can be reached: a computer that has just been opened has its network back by then. */
const LONGEST_ABSENCE_MS = 25_000;
/** Whoever has seen a turn begin may have left it alone for the night, and finds its work done in the morning. */
const LONGEST_TROUBLE_MS = 8 * 60 * 60_000;
const ABSENCE_PAUSE_MS = 3000;
/** Whoever says nothing for longer has the request, and may be reading it. */
const LONGEST_CONNECTING_MS = 12_000;

export type Reply = {
  finish: FinishReason;
  /** The provider's own word for the reason. */
  word: string | undefined;
  tokens: TokenUsage;
  text: string;
  isEmpty: boolean;
};

type Options = {
  stream: ModelStream;
  request: Omit<ModelRequest, 'attempt'>;
  writer: ReplyWriter;
  onCall: (call: ToolCall) => void;
  onStatus: (status: SessionStatus) => void;
  /** The model has answered before in this turn. */
  isUnderWay: boolean;
};

/**
 * Writes down what the model says. While its endpoint is busy or its connection breaks before the first word, asks again.
 * A turn that is under way does so for hours, and also after half an answer.
 */
export async function streamReply(options: Options): Promise<Reply> {
  const { signal } = options.request;
  const { isUnderWay } = options;
  let failures = 0;
  /** Each of them is paid for. */
  let brokenAnswers = 0;
  let since: { clock: number; time: number } | undefined;
  let awaySince: number | undefined;
  /** Whether people read why there is no answer yet. */
  let isExcused = false;
  const tellBusy = () => {
    awaySince = undefined;
    if (isExcused) options.onStatus({ type: 'busy' });
    isExcused = false;
  };
  for (let attempt = 1; ; attempt++) {
    const progress = { hasBegun: false, hasText: false };
    const connecting = setTimeout(tellBusy, LONGEST_CONNECTING_MS);
    try {
      return await readReply(options, attempt, progress, tellBusy).finally(() => clearTimeout(connecting));
    } catch (error) {
      signal.throwIfAborted();
      const retry = error instanceof ModelCallError ? error.retry : undefined;
      if (!retry || (!isUnderWay && (progress.hasText || retry.isOff))) {
        tellBusy();
        throw error;
      }
      // This clock stands still while the computer sleeps.
      const now = performance.now();
      since ??= { clock: now, time: Date.now() };
      if (progress.hasBegun) brokenAnswers += 1;
      const pause = pauseAfter(retry, failures, isUnderWay);
      const { isAway } = retry;
      // An absence counts once, however often it was tried meanwhile.
      if (!isAway || awaySince === undefined) failures += 1;
      awaySince = isAway ? (awaySince ?? now) : undefined;
      const isOver = isUnderWay
        ? brokenAnswers === LAST_FAILURE || now + pause - since.clock > LONGEST_TROUBLE_MS
        : failures === LAST_FAILURE || now - (awaySince ?? now) > LONGEST_ABSENCE_MS;
      if (isOver) throw error;
      isExcused = true;
      const { message } = error as Error;
      options.onStatus({ type: 'retry', attempt, message, since: since.time, next: Date.now() + pause });
      options.writer.beginAnew();
      await wait(pause, signal);
      // Whoever was away may still be.
      if (!isAway) tellBusy();
    }
  }
}

function pauseAfter(
  { isAway, after }: NonNullable<ModelCallError['retry']>,
  failures: number,
  isUnderWay: boolean,
): number {
  if (isAway) return ABSENCE_PAUSE_MS;
  const growing = Math.min(FIRST_PAUSE_MS * 2 ** failures, LONGEST_PAUSE_MS);
  // A provider may name no time at all, and go on so for hours.
  return isUnderWay ? Math.max(after ?? 0, growing) : Math.min(after ?? growing, LONGEST_PAUSE_MS);
}

async function readReply(
  options: Options,
  attempt: number,
  progress: { hasBegun: boolean; hasText: boolean },
  onAnswer: () => void,
): Promise<Reply> {
  const { stream, request, writer, onCall } = options;
  let finish: FinishReason = 'stop';
  let word: string | undefined;
  let tokens: TokenCounts | undefined;
  let text = '';
  let written = 0;
  let isEmpty = true;
  for await (const chunk of stream({ ...request, attempt })) {
    request.signal.throwIfAborted();
    onAnswer();
    progress.hasBegun ||= chunk.type !== 'refused';
    progress.hasText ||= !/^(refused|reasoning|end)$/.test(chunk.type);
    isEmpty &&= !/^(text|reasoning|file|call)$/.test(chunk.type);
    switch (chunk.type) {
      case 'text':
      case 'reasoning':
        writer.write(chunk.type, chunk.text);
        written += chunk.text.length;
        if (chunk.type === 'text') text = growText(text, chunk.text);
        break;
      case 'refused':
        writer.add({ type: 'text', text: chunk.text, ignored: true, metadata: { refused: chunk.what } });
        break;
      case 'file':
        writer.endText();
        writer.add(chunk);
        break;
      case 'end':
        if (chunk.thoughts === undefined) {
          writer.end(chunk.of, chunk.metadata);
        } else {
          writer.turnIntoThoughts(chunk.thoughts, chunk.metadata);
          text = '';
        }
        break;
      case 'call':
        onCall(chunk);
        break;
      case 'usage':
        tokens = chunk.tokens;
        break;
      case 'finish':
        finish = chunk.reason;
        word = chunk.word;
    }
  }
  writer.endText();
  return { finish, word, tokens: toUsage(tokens ?? estimateTokens(request, written)), text, isEmpty };
}

const toUsage = ({ cacheRead, cacheWrite, ...counts }: TokenCounts): TokenUsage => ({
  ...counts,
  cache: { read: cacheRead, write: cacheWrite },
});

/** About what models count for a picture that fills a screen. */
const FILE_TOKENS = 1500;

/** For endpoints that don't count: a token is about four characters, but a picture's data is no text. */
export function estimateTokens(
  { conversation, system, tools }: Pick<ModelRequest, 'conversation' | 'system' | 'tools'>,
  written = 0,
): TokenCounts {
  const text = JSON.stringify([conversation(), tools], (_key, value: unknown) =>
    isRecord(value) && value['type'] === 'media' ? ' '.repeat(FILE_TOKENS * 4) : value,
  );
  const input = Math.ceil((text.length + system.length) / 4);
  return { input, output: Math.ceil(written / 4), reasoning: 0, cacheRead: 0, cacheWrite: 0 };
}
