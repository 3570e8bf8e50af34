import { existsSync } from 'node:fs';
import type { ToolPart } from '@vorn/agent-client';
import { messageOf } from '../http/errors';
import { createId } from '../ids';
import type { ToolCall } from '../models/model';
import { PermissionRejectedError } from '../permissions/Permissions';
import type { Permissions } from '../permissions/Permissions';
import { askUnlessSaid } from '../permissions/rules';
import type { RuleSets } from '../permissions/rules';
import { NEVER_BEGUN } from '../sessions/unfinishedCalls';
import { editedFiles } from '../tools/changeFile';
import type { KnownFiles } from '../tools/knownFiles';
import { planExitTool } from '../tools/planExit';
import type { Plugins } from '../tools/plugins';
import { STRUCTURED_OUTPUT } from '../tools/structuredOutput';
import type { PermissionNeed, Tool, ToolContext, ToolResult } from '../tools/tool';
import { goesInCircles } from './goesInCircles';
import type { ReplyWriter } from './ReplyWriter';

/** What these allow changes no files of the project. */
const HARMLESS = new Set(
  'doom_loop external_directory glob grep list question read skill todowrite webfetch'.split(' '),
);

/** Whether the model wants to go on after its tools, or what ended the turn. */
export type StepOutcome = 'continue' | 'answered' | 'rejected' | 'planned';

type Surroundings = {
  tools: Tool[];
  /** As they are when the step begins. */
  ruleSets: RuleSets;
  /** As they are now. */
  readRules: () => Promise<RuleSets>;
  directory: string;
  protectedPaths: readonly string[];
  signal: AbortSignal;
  permissions: Permissions;
  plugins: Plugins;
  /** The calls of the turn before this message, oldest first, parted where the conversation was summed up. */
  earlierCalls: ToolPart[][];
  /** What the model knew of a file before this message. */
  lastKnown: ToolContext['lastKnown'];
  /** The first tool that may change files, and is allowed to, waits for this. */
  beforeChanges: () => Promise<void>;
  onEdited: (files: string[]) => void;
};

/** Tools would make a folder that is gone anew, beside the files that were moved away with it. */
export function requireFolder(directory: string): void {
  if (existsSync(directory)) return;
  throw new Error(
    `The folder ${directory} is gone. Put it back to go on in this chat. If it was moved, give the workspace its new place.`,
  );
}

/** Runs the tool calls of one message and writes down how they went. */
export class ToolRunner {
  readonly #writer: ReplyWriter;
  readonly #surroundings: Surroundings;
  readonly #calls: { call: ToolCall; part: ToolPart }[] = [];
  readonly #completed = new Set<string>();
  /** What the calls of this message have written. What they have read the model sees only afterwards. */
  readonly #written: KnownFiles = {};
  /** As they were when a tool last asked for permission. */
  #ruleSets: RuleSets;
  #rejected = false;
  #prepared: Promise<void> | undefined;

  constructor(writer: ReplyWriter, surroundings: Surroundings) {
    this.#writer = writer;
    this.#surroundings = surroundings;
    this.#ruleSets = surroundings.ruleSets;
  }

  get hasCalls(): boolean {
    return this.#calls.length > 0;
  }

  add(call: ToolCall): void {
    this.#calls.push({ call, part: this.#writer.addCall(call) });
  }

  /** Runs everything that was called. */
  async runAll(): Promise<StepOutcome> {
    const { tools, permissions, directory, ruleSets } = this.#surroundings;
    let changes = Promise.resolve();
    let asked = changes;
    const runs = this.#calls.map(({ call, part }) => {
      const tool = tools.find(({ name }) => name === call.tool);
      const turn = changes;
      if (!tool?.takesTurns) return this.#run(call, part, tool, turn);
      // The person is asked in the order of the calls, however long each has to look first.
      const start = tool.asksAhead ? asked : turn;
      let hasAsked = () => {};
      const asking = new Promise<void>((resolve) => (hasAsked = resolve));
      if (tool.asksAhead || !permissions.allows(directory, ruleSets, tool.permission)) asked = asking;
      const run = start.then(() => this.#run(call, part, tool, turn, hasAsked)).finally(hasAsked);
      // One that is turned away ends before its turn.
      changes = Promise.all([run, turn]).then(() => {});
      return changes;
    });
    await Promise.all(runs);
    if (this.#rejected) return 'rejected';
    if (this.#completed.has(STRUCTURED_OUTPUT)) return 'answered';
    return this.#completed.has(planExitTool.name) ? 'planned' : 'continue';
  }

  /** The message ended before its calls could run. */
  abandon(): void {
    const now = Date.now();
    for (const { call, part } of this.#calls) {
      const time = { start: now, end: now };
      this.#writer.showState(part, { status: 'error', input: call.input, error: NEVER_BEGUN, time });
    }
  }

  async #run(
    call: ToolCall,
    part: ToolPart,
    tool: Tool | undefined,
    turn: Promise<void>,
    hasAsked = () => {},
  ): Promise<void> {
    const { directory, protectedPaths, signal, plugins, permissions } = this.#surroundings;
    const { sessionID, id: messageID } = this.#writer.info;
    const { callID } = call;
    const start = Date.now();
    let { input } = call;
    let metadata: Record<string, unknown> | undefined;
    const showRunning = () => this.#writer.showState(part, { status: 'running', input, metadata, time: { start } });

    try {
      this.#refuseWhenOver();
      showRunning();
      if (call.answer !== undefined) {
        this.#showResult(part, input, { output: call.answer }, start);
        return;
      }
      if (!tool) throw new Error(`There is no tool ${call.tool}.`);
      if (call.unreadable !== undefined) {
        throw new Error(`The tool did not run: its arguments are not a whole JSON object.\n${call.unreadable}`);
      }
      const require = (need: PermissionNeed) => this.#require(need, call, hasAsked);
      if (goesInCircles(this.#callsUpTo(part))) {
        await require({
          permission: 'doom_loop',
          patterns: [call.tool],
          always: [call.tool],
          metadata: {
            title: 'Allow the same call again?',
            description: `The agent calls ${call.tool} again and again with the same input. It may be going in circles.`,
          },
        });
      }
      if (call.asks) await require({ permission: tool.permission, patterns: ['*'], mustAsk: true, ...call.asks });
      const context: ToolContext = {
        sessionID,
        messageID,
        callID,
        directory,
        protectedPaths,
        signal,
        takeTurn: async () => {
          await turn;
          this.#refuseWhenOver();
        },
        require,
        allows: (permission, pattern) => permissions.allows(directory, this.#ruleSets, permission, pattern),
        lastKnown: (path) => this.#written[path] ?? this.#surroundings.lastKnown(path),
        report: (news) => {
          metadata = { ...metadata, ...news };
          showRunning();
        },
      };
      // What plugins add is for the tool alone, so the message keeps the model's own arguments.
      const args = await plugins.beforeTool(call.tool, sessionID, callID, input);
      const result = await tool.run(args as Record<string, unknown>, context);
      this.#completed.add(call.tool);
      if (tool.takesTurns) Object.assign(this.#written, result.metadata?.known);
      this.#surroundings.onEdited(editedFiles(result.metadata));
      this.#showResult(part, input, { ...result, metadata: { ...metadata, ...result.metadata } }, start);
    } catch (error) {
      if (error instanceof PermissionRejectedError && !error.hint) this.#rejected = true;
      this.#writer.showState(part, {
        status: 'error',
        input,
        metadata,
        error: messageOf(error),
        time: { start, end: Date.now() },
      });
    }
  }

  /** No call runs after the turn was stopped, or after the person turned one away without a word about what to do instead. */
  #refuseWhenOver(): void {
    if (this.#surroundings.signal.aborted) throw new Error(NEVER_BEGUN);
    if (this.#rejected) throw new PermissionRejectedError(undefined);
    requireFolder(this.#surroundings.directory);
  }

  #showResult(part: ToolPart, input: ToolCall['input'], result: ToolResult, start: number): void {
    const { id: messageID, sessionID } = this.#writer.info;
    const attachments = result.attachments?.map((attachment) => ({
      ...attachment,
      id: createId('prt'),
      messageID,
      sessionID,
      type: 'file' as const,
    }));
    this.#writer.showState(part, {
      status: 'completed',
      input,
      output: result.output,
      metadata: result.metadata,
      ...(attachments && { attachments }),
      time: { start, end: Date.now() },
    });
  }

  async #require(need: PermissionNeed, { callID, tool, input }: ToolCall, hasAsked: () => void): Promise<boolean> {
    const { directory, signal, permissions, beforeChanges } = this.#surroundings;
    const { id: messageID, sessionID } = this.#writer.info;
    const { permission, asksByDefault } = need;
    const readRules = async () => {
      this.#ruleSets = await this.#surroundings.readRules();
      return asksByDefault ? this.#ruleSets.map((rules) => askUnlessSaid(permission, rules)) : this.#ruleSets;
    };
    const ruleSets = await readRules();
    const answer = permissions.require({
      sessionID,
      permission,
      patterns: need.patterns,
      always: need.always ?? [],
      metadata: { tool, input, ...need.metadata },
      tool: { messageID, callID },
      directory,
      ruleSets,
      readRules,
      mustAsk: need.mustAsk,
      isSpecial: need.isSpecial,
      onlyLooks: need.onlyLooks,
      isRead: need.isRead,
      signal,
    });
    if (HARMLESS.has(permission)) return answer;
    // By now the person sees the request, or need not be asked.
    hasAsked();
    const isRead = await answer;
    await (this.#prepared ??= beforeChanges());
    return isRead;
  }

  #callsUpTo(part: ToolPart): string[][] {
    const here = this.#calls.map((entry) => entry.part);
    const { earlierCalls } = this.#surroundings;
    const newest = [...(earlierCalls.at(-1) ?? []), ...here.slice(0, here.indexOf(part) + 1)];
    return [...earlierCalls.slice(0, -1), newest].map((calls) =>
      calls.map(({ tool, state }) => JSON.stringify([tool, state.input])),
    );
  }
}
