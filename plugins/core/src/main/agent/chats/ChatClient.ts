/*
 * Turns what the program's chats ask for into calls of the agent client, and its answers into the
 * program's own types. One connection without a folder serves the calls, which name a folder
 * themselves where they need one; prompting opens a second connection that is bound to the folder.
 * Options such as agent, model or message id are left out of a request when the caller gives none.
 * Lists fall back to empty when an answer carries no data, whereas creating or forking a chat
 * throws if its record cannot be read.
 */
import { connectAgent, type PermissionReply, type PermissionRule, type PromptPart } from '@vorn/agent-client';
import type { ModelChoice, ModelRef, PermissionRequest, ServerConnection } from '../../../contracts';
import type { ChatEvent } from './chatActivity';
import { type ChatInfo, parseChatInfo } from './chatInfo';
import type { PendingRequest } from './ChatStore';
import { forkHandoffReminder } from './forks/forkTexts';
import { CHATS_PER_PAGE, listAllChats } from './listAllChats';

const RECENT_MESSAGES = 50;

/**
 * For creating and forking, where the caller needs the new chat to go on. Listing skips an
 * unreadable record instead, and getChat passes on what the parser gives.
 */
function requireInfo(record: unknown): ChatInfo {
  const info = parseChatInfo(record);
  if (!info) throw new Error('The Vorn server returned an unreadable chat.');
  return info;
}

const promptModel = ({ aiProviderId, modelId }: ModelRef) => ({ providerID: aiProviderId, modelID: modelId });

/**
 * Without a model this is undefined, and spreading it adds no field. The variant stands beside the
 * model: provider 'p', model 'm' and variant 'v' give { model: { providerID: 'p', modelID: 'm' },
 * variant: 'v' }. createChat, command and generateBranchName each need another shape, so this one
 * does not fit them.
 */
const promptChoice = (model: ModelChoice | undefined) =>
  model && { model: promptModel(model), ...(model.variant && { variant: model.variant }) };

export interface PromptOptions {
  parts: PromptPart[];
  agent?: string | undefined;
  model?: ModelChoice | undefined;
  system?: string | undefined;
  messageId?: string | undefined;
}

/** What the program's chats need of the agent server. A failed call rejects. */
export type ChatClient = ReturnType<typeof createVornChatClient>;

export function createVornChatClient(connection: ServerConnection) {
  // The folder goes along with each call instead: most concern one.
  const agent = connectAgent(connection);
  const scope = (directory?: string) => (directory ? { directory } : {});
  // Cuts permission and question requests down to the two fields that ChatStore needs to assign
  // them to a chat.
  const pendingOf = (requests: readonly PendingRequest[] | undefined): PendingRequest[] =>
    (requests ?? []).map(({ id, sessionID }) => ({ id, sessionID }));

  return {
    async listChats(): Promise<ChatInfo[]> {
      // Called for one page at a time. The cursor is compared with undefined, so that a cursor of
      // 0 would still be sent.
      const records = await listAllChats(async (cursor) => {
        const page = { roots: true, archived: true, limit: CHATS_PER_PAGE, ...(cursor !== undefined && { cursor }) };
        return (await agent.experimental.session.list(page)).data ?? [];
      });
      // An unreadable record becomes an empty list, which flatMap drops, so one bad record does
      // not fail the whole listing.
      return records.flatMap((record) => parseChatInfo(record) ?? []);
    },

    getChat: async (id: string): Promise<ChatInfo | undefined> =>
      parseChatInfo((await agent.session.get({ sessionID: id })).data),

    statuses: async (directory?: string): Promise<Record<string, { type: string }>> =>
      (await agent.session.status(scope(directory))).data ?? {},

    pendingPermissions: async (directory?: string): Promise<PendingRequest[]> =>
      pendingOf((await agent.permission.list(scope(directory))).data),

    pendingQuestions: async (directory?: string): Promise<PendingRequest[]> =>
      pendingOf((await agent.question.list(scope(directory))).data),

    async permissionRequests(directory?: string): Promise<PermissionRequest[]> {
      // The same listing as in pendingPermissions, but with the details of each request. Patterns
      // and metadata are copied, and missing ones become an empty list and an empty object.
      const { data } = await agent.permission.list(scope(directory));
      return (data ?? []).map(({ id, sessionID, permission, patterns, metadata }) => ({
        id,
        chatId: sessionID,
        permission,
        patterns: [...(patterns ?? [])],
        metadata: { ...metadata },
      }));
    },

    /** Ends when the stream does or the signal fires, without an error. */
    async *events(signal: AbortSignal): AsyncGenerator<ChatEvent, void, void> {
      // The attempts are limited so that a lost stream ends this generator. Whoever wants to go on
      // has to call it again and read the chats anew, since events from the gap may be missing.
      const { stream } = await agent.global.event({
        signal,
        sseMaxRetryAttempts: 1,
        headers: { 'x-vorn-sse-skip-fork-sync': '1' },
      });
      for await (const { payload, directory } of stream) {
        // The payload is cast, not checked. Entries without a textual type are skipped and missing
        // properties become an empty object, but what the properties hold is for the reader to
        // check.
        const { type, properties } = (payload ?? {}) as Partial<ChatEvent>;
        if (typeof type === 'string') yield { type, properties: properties ?? {}, directory };
      }
    },

    async createChat(
      directory: string,
      options: {
        title?: string | undefined;
        agent?: string | undefined;
        model?: ModelChoice | undefined;
        metadata?: Record<string, unknown>;
        permission?: PermissionRule[];
      },
    ): Promise<ChatInfo> {
      const { title, agent: agentName, model, metadata, permission } = options;
      // Here the model is named by `id` and holds the variant inside, unlike in promptChoice. An
      // empty title or agent name counts as none given.
      const { data } = await agent.session.create({
        directory,
        ...(title && { title }),
        ...(agentName && { agent: agentName }),
        ...(model && {
          model: {
            providerID: model.aiProviderId,
            id: model.modelId,
            ...(model.variant && { variant: model.variant }),
          },
        }),
        ...(metadata && { metadata }),
        ...(permission && { permission }),
      });
      return requireInfo(data);
    },

    async updateChat(
      directory: string,
      id: string,
      changes: {
        title?: string;
        archivedAt?: number | null;
        metadata?: Record<string, unknown>;
        permission?: PermissionRule[];
      },
    ): Promise<void> {
      const { archivedAt, ...fields } = changes;
      // Three cases: undefined leaves the time out and so the archiving untouched, a number sends
      // that time, and null is sent as null. For example { title: 'A', archivedAt: null } sends
      // the title and { time: { archived: null } }. A check for truthiness would lose the null.
      const time = archivedAt !== undefined && { time: { archived: archivedAt } };
      await agent.session.update({ sessionID: id, directory, ...fields, ...time });
    },

    async moveChat(directory: string, id: string, move: { from: string; to: string }): Promise<void> {
      await agent.vorncode.moveSession({ sessionID: id, directory, ...move });
    },

    async forkChat(directory: string, id: string, messageID: string): Promise<ChatInfo> {
      return requireInfo((await agent.session.fork({ sessionID: id, directory, messageID })).data);
    },

    /** Tells the agent where the fork works, without starting a turn. */
    async recordForkHandoff(directory: string, id: string): Promise<void> {
      const parts: PromptPart[] = [{ type: 'text', synthetic: true, text: forkHandoffReminder(directory) }];
      await agent.session.promptAsync({ sessionID: id, directory, noReply: true, parts });
    },

    async getChatPermission(directory: string, id: string): Promise<PermissionRule[]> {
      // An answer without rules and one without data both give an empty list.
      return (await agent.session.get({ sessionID: id, directory })).data?.permission ?? [];
    },

    async generateBranchName(
      directory: string,
      id: string,
      { prompt, model }: { prompt: string; model?: ModelRef | undefined },
    ): Promise<string | null> {
      // This call takes providerID and modelID directly among its fields, so the pair is spread
      // without a `model` around it. A variant is not passed on.
      const options = { sessionID: id, directory, prompt, ...(model && promptModel(model)) };
      return (await agent.branchName.generate(options)).data?.branch ?? null;
    },

    async deleteChat(directory: string, id: string): Promise<void> {
      await agent.session.delete({ sessionID: id, directory });
    },

    /** Answers the record that the model filled in, whatever it is. */
    async promptStructured(
      directory: string,
      id: string,
      options: { system: string; text: string; schema: Record<string, unknown>; model?: ModelChoice | undefined },
    ): Promise<unknown> {
      const { system, text, schema, model } = options;
      // Uses prompt rather than promptAsync because the structured record is read from the answer
      // itself. Without data the result is undefined, so the caller has to check it against the
      // schema's shape.
      const { data } = await agent.session.prompt({
        sessionID: id,
        directory,
        ...promptChoice(model),
        snapshotInitialization: 'wait',
        format: { type: 'json_schema', schema },
        system,
        parts: [{ type: 'text', text }],
      });
      return data?.info.structured;
    },

    async prompt(directory: string, id: string, options: PromptOptions) {
      const { parts, agent: agentName, model, system, messageId } = options;
      // The server connects its tool servers while it waits for its model.
      connectAgent(connection, directory)
        .mcp.status()
        .catch(() => {});
      // This call alone decides whether prompting fails. The status request before it is not
      // awaited and its failure is swallowed, so slow or broken tool servers do not hold up
      // sending the prompt.
      await agent.session.promptAsync({
        sessionID: id,
        directory,
        parts,
        ...(messageId && { messageID: messageId }),
        ...(agentName && { agent: agentName }),
        ...promptChoice(model),
        ...(system && { system }),
        snapshotInitialization: 'wait',
      });
    },

    /** Settles when the server has answered, which can be at the end of the turn. */
    async command(
      directory: string,
      id: string,
      options: Pick<PromptOptions, 'agent' | 'model' | 'messageId'> & { name: string; arguments: string },
    ): Promise<void> {
      const { name, agent: agentName, model, messageId } = options;
      // A command takes the model as one string: provider 'p' and model 'm' become 'p/m', with the
      // variant beside it.
      await agent.session.command({
        sessionID: id,
        directory,
        command: name,
        arguments: options.arguments,
        ...(messageId && { messageID: messageId }),
        ...(agentName && { agent: agentName }),
        ...(model && {
          model: `${model.aiProviderId}/${model.modelId}`,
          ...(model.variant && { variant: model.variant }),
        }),
        snapshotInitialization: 'wait',
      });
    },

    /** Looks among the newest messages: whoever asks has only just sent it. */
    async hasMessage(directory: string, id: string, messageId: string): Promise<boolean> {
      // With more than 50 newer messages after it, a message is no longer found, so false does not
      // prove that it was never sent.
      const { data } = await agent.session.messages({ sessionID: id, directory, limit: RECENT_MESSAGES });
      return (data ?? []).some(({ info }) => info.id === messageId);
    },

    async abortChat(directory: string, id: string): Promise<void> {
      await agent.session.abort({ sessionID: id, directory });
    },

    /** Has the server say, with this token, when the chat and all its subagents have nothing left to do. */
    async drainChat(directory: string, id: string, token: string, signal: AbortSignal): Promise<void> {
      await agent.vorncode.drainSession({ sessionID: id, directory, token }, { signal });
    },

    async replyPermission(
      directory: string,
      requestID: string,
      answer: { reply: PermissionReply; message?: string | undefined; interactive?: boolean | undefined },
    ): Promise<void> {
      const { reply, message, interactive } = answer;
      // A rejection drops the interactive flag even if the caller set it, and false is left out
      // rather than sent. An empty message is left out too.
      const extra = { ...(message && { message }), ...(interactive && reply !== 'reject' && { interactive: true }) };
      await agent.permission.reply({ requestID, directory, reply, ...extra });
    },

    async replyQuestion(directory: string, requestID: string, answers: string[][]): Promise<void> {
      await agent.question.reply({ requestID, directory, answers });
    },

    async rejectQuestion(directory: string, requestID: string): Promise<void> {
      await agent.question.reject({ requestID, directory });
    },
  };
}
