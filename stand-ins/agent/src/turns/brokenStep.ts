/*
 * Finds a step that recorded a snapshot at its start but no result, and completes it with what has
 * changed in the files since. The finder looks only at the newest assistant message, and what it
 * returns is what the closing needs.
 */
import type { AssistantMessageInfo } from '@vorn/agent-client';
import type { ReadableMessages, Sessions } from '../sessions/Sessions';
import { ReplyWriter } from './ReplyWriter';
import type { SnapshotKeeper, StepStart } from './SnapshotKeeper';

type BrokenStep = { info: AssistantMessageInfo; before: StepStart };

/** The newest step, if the agent ended before it had written down what the tools did to the files. */
export function brokenStepIn(messages: ReadableMessages): BrokenStep | undefined {
  const { info, parts = [] } = messages.findLast((message) => message.info.role === 'assistant') ?? {};
  const { snapshot, place } = parts.find((part) => part.type === 'step-start') ?? {};
  const isWhole = parts.some(({ type }) => type === 'patch' || type === 'step-finish');
  if (info?.role !== 'assistant' || !snapshot || isWhole) return undefined;
  return { info, before: { snapshot, ...(place && { place }) } };
}

export async function closeStep({ info, before }: BrokenStep, sessions: Sessions, snapshots: SnapshotKeeper) {
  // If this fails, nothing has been written yet, so the step still counts as broken.
  const changes = await snapshots.changesOfBrokenStep(before, info.time);
  const messages = sessions.messages(info.sessionID);
  const prompt = messages.get(info.parentID)?.info;
  const writer = new ReplyWriter(sessions, info);
  if (changes && prompt?.role === 'user') {
    writer.add({ type: 'patch', ...changes });
    const steps = messages.after(prompt.id).flatMap(({ parts }) => parts);
    sessions.putInfo({ ...prompt, summary: { diffs: await snapshots.lineChanges(steps) } });
  }
  // Added even when no file changed: this part is what keeps brokenStepIn from finding the same
  // step again.
  writer.add({ type: 'step-finish', reason: 'tool-calls', cost: info.cost, tokens: info.tokens });
}
