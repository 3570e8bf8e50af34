/*
 * Decides when the branch of an armed chat gets a generated name, and renames it through the
 * environment it is given. Prompts are counted, and the end of a turn either applies a name that
 * waits or, after the first prompt, looks for work in the copy. A name that arrives while the chat
 * is busy is held back until a turn ends. Progress is saved at each change and loaded on creation,
 * whereas running attempts and waiting names live in memory only. A successful rename, a lost
 * target or too many prompts disarms the chat.
 */
import { ModelRef } from '@vorn/plugin-core/contracts';
import { z } from 'zod';

/** Prompts without a name, after which the generated one stays. */
const MOST_PROMPTS = 4;

/**
 * Keeps stored chats with the former key names readable: providerID "a" and modelID "small" become
 * aiProviderId "a" and modelId "small".
 */
const OldModelRef = z
  .object({ providerID: z.string(), modelID: z.string() })
  .transform(({ providerID, modelID }) => ({ aiProviderId: providerID, modelId: modelID }));

/** Where the namer is with a chat. */
const BranchNamerProgress = z.object({
  promptCount: z.number(),
  /** Whether a name was asked for after the first turn. */
  idleAttempted: z.boolean().catch(false),
  /** What the copy branched from. */
  baseRef: z.string().optional().catch(undefined),
  /** That of the latest prompt. */
  model: ModelRef.or(OldModelRef).optional().catch(undefined),
});
type BranchNamerProgress = z.infer<typeof BranchNamerProgress>;

/** By the chat's id. */
export const ArmedChats = z.record(z.string(), BranchNamerProgress);
export type ArmedChats = z.infer<typeof ArmedChats>;

export interface NamingTarget {
  workSessionId: string;
  directory: string;
  currentBranch: string;
}

export interface BranchNamerEnvironment {
  /** Nothing when the branch of the chat is no longer one that may be renamed. */
  target: (chatId: string) => NamingTarget | undefined;
  isBusy: (chatId: string) => boolean;
  generate: (request: { chatId: string; prompt: string; model?: ModelRef }) => Promise<string | null | undefined>;
  rename: (request: {
    directory: string;
    currentBranch: string;
    requestedBranch: string;
  }) => Promise<{ branch: string } | null>;
  hasCopyWork: (request: { directory: string; baseBranch?: string }) => Promise<boolean>;
  renamed: (renamed: { chatId: string; workSessionId: string; branch: string }) => Promise<unknown>;
  progress: { load: () => ArmedChats; save: (armed: ArmedChats) => void };
  log: (message: string) => void;
}

/**
 * Gives the branch of a new copy a fitting name once it is clear what the work is about: after the first turn when it
 * has changed something, else from the second prompt on.
 */
export function createBranchNamer({ progress, ...environment }: BranchNamerEnvironment) {
  const armed = new Map(Object.entries(progress.load()));
  const attempts = new Map<string, AbortController>();
  /** Names that came while the chat was at work. */
  const pending = new Map<string, string>();
  let isDisposed = false;

  function keep(chatId: string, entry: BranchNamerProgress): void {
    armed.set(chatId, entry);
    progress.save(Object.fromEntries(armed));
  }

  function forget(chatId: string): void {
    pending.delete(chatId);
    attempts.get(chatId)?.abort();
    if (armed.delete(chatId)) progress.save(Object.fromEntries(armed));
  }

  // Has a side effect: a chat without a target is forgotten, which also drops its waiting name and
  // aborts its attempt.
  function targetOf(chatId: string): NamingTarget | undefined {
    const target = environment.target(chatId);
    if (!target) forget(chatId);
    return target;
  }

  async function attempt(chatId: string, act: (signal: AbortSignal) => Promise<void>): Promise<void> {
    const controller = new AbortController();
    attempts.set(chatId, controller);
    try {
      await act(controller.signal);
    } catch (error) {
      if (!controller.signal.aborted) environment.log(`Skipped automatic branch naming: ${String(error)}`);
    } finally {
      // An attempt may have been replaced in the map meanwhile; the earlier one must not remove
      // the controller of its successor.
      if (attempts.get(chatId) === controller) attempts.delete(chatId);
    }
  }

  async function apply(chatId: string, requestedBranch: string): Promise<void> {
    if (isDisposed || !armed.has(chatId)) return;
    const target = targetOf(chatId);
    if (!target) return;
    const { workSessionId, directory, currentBranch } = target;
    const renamed = await environment.rename({ directory, currentBranch, requestedBranch });
    // After null the chat stays armed, so a later prompt can try another name.
    if (!renamed) return;
    const { branch } = renamed;
    // Disarmed before the result is recorded, because the branch already has its new name and must
    // not get another if recording fails. This also aborts the running attempt, whose errors are
    // then no longer logged, so a failure to record is logged here.
    forget(chatId);
    try {
      await environment.renamed({ chatId, workSessionId, branch });
    } catch (error) {
      environment.log(`Renamed the branch to ${branch} but could not record it: ${String(error)}`);
    }
  }

  async function generate(chatId: string, prompt: string, signal: AbortSignal): Promise<void> {
    const model = armed.get(chatId)?.model;
    const name = await environment.generate({ chatId, prompt, ...(model && { model }) });
    // The request does not receive the signal, so its answer can come after the chat was forgotten
    // or the namer disposed. Such a name is dropped here.
    if (!name || signal.aborted || !armed.has(chatId)) return;
    // A branch keeps its name while the agent works on it.
    if (environment.isBusy(chatId)) pending.set(chatId, name);
    else await apply(chatId, name);
  }

  async function nameAfterFirstTurn(chatId: string, signal: AbortSignal): Promise<void> {
    const target = targetOf(chatId);
    if (!target) return;
    const baseBranch = armed.get(chatId)?.baseRef;
    const hasWork = await environment
      .hasCopyWork({ directory: target.directory, ...(baseBranch !== undefined && { baseBranch }) })
      .catch(() => false);
    // Read again after the wait: a prompt may have raised promptCount meanwhile, and saving an
    // earlier entry would undo that.
    const entry = armed.get(chatId);
    if (signal.aborted || !entry) return;
    // There is no prompt text to pass at the end of a turn, so the request goes out with an empty
    // one.
    if (hasWork) await generate(chatId, '', signal);
    else keep(chatId, { ...entry, idleAttempted: false });
  }

  return {
    arm(chatId: string, baseRef?: string): void {
      if (isDisposed || armed.has(chatId)) return;
      keep(chatId, { promptCount: 0, idleAttempted: false, baseRef });
    },
    prompt({ chatId, text, model }: { chatId: string; text: string; model?: ModelRef | undefined }): void {
      const entry = armed.get(chatId);
      if (isDisposed || !entry || !targetOf(chatId)) return;
      const promptCount = entry.promptCount + 1;
      if (promptCount > MOST_PROMPTS) {
        forget(chatId);
        return;
      }
      // The model is replaced even by undefined, so a prompt without one clears that of the prompt
      // before.
      keep(chatId, { ...entry, promptCount, idleAttempted: false, model });
      // Prompt 1 is only counted; prompts 2 to 4 ask for a name unless an attempt is running or a
      // name is waiting.
      if (promptCount > 1 && !attempts.has(chatId) && !pending.has(chatId)) {
        void attempt(chatId, (signal) => generate(chatId, text, signal));
      }
    },
    turnEnded(chatId: string): void {
      const entry = armed.get(chatId);
      if (isDisposed || !entry || environment.isBusy(chatId)) return;
      const name = pending.get(chatId);
      if (name !== undefined) {
        pending.delete(chatId);
        void attempt(chatId, () => apply(chatId, name));
      } else if (entry.promptCount === 1 && !entry.idleAttempted && !attempts.has(chatId)) {
        // Set before the attempt starts. It stays true if work was found but no name came, so the
        // next turn end does not ask again; a copy without work or a further prompt resets it.
        keep(chatId, { ...entry, idleAttempted: true });
        void attempt(chatId, (signal) => nameAfterFirstTurn(chatId, signal));
      }
    },
    forget,
    dispose(): void {
      // Stored progress is left alone, so a namer created later goes on from there.
      isDisposed = true;
      for (const controller of attempts.values()) controller.abort();
      pending.clear();
    },
  };
}
