import { z } from 'zod';
import type { ModelReference, UserMessageInfo } from '@vorn/agent-client';
import { splitModel } from '../config/agents';
import { fillTemplate, findCommand } from '../config/commands';
import { badRequest, notFound } from '../http/errors';
import { route } from '../http/route';
import type { Routes } from '../http/route';
import type { Instances } from '../instances/Instances';
import type { Providers } from '../models/Providers';
import type { Reverts } from '../sessions/Reverts';
import type { Sessions } from '../sessions/Sessions';
import { hasWorked } from '../sessions/unfinishedCalls';
import { branchNameFor } from '../turns/branchName';
import type { Turns } from '../turns/Turns';
import { promptFields, snapshotInitialization } from './sessionFields';

type Services = { sessions: Sessions; turns: Turns; instances: Instances; providers: Providers; reverts: Reverts };

/** It names a file. */
const messageID = z
  .string()
  .regex(/^msg_\w+$/)
  .optional();

export function promptRoutes({ sessions, turns, instances, providers, reverts }: Services): Routes {
  /**
   * The failed answer makes room for the new one, perhaps of another model. Where its tools had begun to work it stays, and
   * the model goes on from there.
   */
  const answerAgain = (stored: UserMessageInfo, model: ModelReference | undefined) => {
    const info = { ...stored, model: model ?? stored.model };
    if (model) sessions.putInfo(info);
    for (const { info: answer, parts } of sessions.messages(info.sessionID).after(info.id)) {
      if (answer.role !== 'assistant' || !answer.error) continue;
      if (hasWorked(parts)) sessions.putInfo({ ...answer, finish: 'tool-calls', error: undefined });
      else sessions.removeMessages(info.sessionID, [answer.id]);
    }
    void turns.answer(info);
  };

  /** A client that has not heard our answer sends its prompt again, under the same id. */
  const isTaken = (sessionID: string, id: string | undefined) =>
    id !== undefined && sessions.messages(sessionID).get(id) !== undefined;

  return {
    'session.prompt': route(promptFields, async ({ sessionID, snapshotInitialization: _wait, ...prompt }) => {
      await reverts.whenOver(sessionID);
      return turns.ask(sessions.get(sessionID), prompt);
    }),
    'session.promptAsync': route(
      { ...promptFields, noReply: z.boolean().optional(), messageID },
      async ({ sessionID, noReply, snapshotInitialization: _wait, ...prompt }) => {
        await reverts.whenOver(sessionID);
        const session = sessions.get(sessionID);
        if (prompt.messageID !== undefined && prompt.parts.length === 0) {
          answerAgain(storedPrompt(sessions, sessionID, prompt.messageID), prompt.model);
        } else if (isTaken(sessionID, prompt.messageID)) return true;
        else if (noReply) turns.write(session, prompt);
        else void turns.prompt(session, prompt);
        return true;
      },
    ),
    'session.command': route(
      {
        sessionID: z.string(),
        command: z.string().min(1),
        arguments: z.string(),
        agent: z.string().optional(),
        model: z.string().optional(),
        variant: z.string().optional(),
        messageID,
        snapshotInitialization,
      },
      async ({ sessionID, command: name, arguments: text, agent, model, variant, messageID: id }) => {
        await reverts.whenOver(sessionID);
        const session = sessions.get(sessionID);
        if (isTaken(sessionID, id)) throw badRequest('The command has been sent already.');
        const command = findCommand((await instances.current(session.directory)).commands, name);
        if (!command) throw notFound('Command', name);
        const chosenModel = command.model ?? model;
        return turns.ask(session, {
          parts: [{ type: 'text', text: fillTemplate(command.template, text) }],
          agent: command.agent ?? agent,
          ...(chosenModel && { model: splitModel(chosenModel) }),
          variant,
          ...(id !== undefined && { messageID: id }),
        });
      },
    ),
    'branchName.generate': route(
      {
        sessionID: z.string(),
        prompt: z.string(),
        providerID: z.string().optional(),
        modelID: z.string().optional(),
      },
      async ({ sessionID, prompt, providerID, modelID }, { signal }) => {
        const { config } = instances.get(sessions.get(sessionID).directory);
        const reference = providerID && modelID ? { providerID, modelID } : undefined;
        const model = reference && (await providers.resolve(reference, config.merged));
        return branchNameFor(prompt || saidIn(sessions, sessionID), model, signal);
      },
    ),
  };
}

/** All that the person has said in a session. */
function saidIn(sessions: Sessions, sessionID: string): string {
  const prompts = sessions
    .messages(sessionID)
    .all()
    .filter(({ info }) => info.role === 'user');
  return prompts
    .flatMap(({ parts }) => parts.flatMap((part) => (part.type === 'text' && !part.synthetic ? part.text : [])))
    .join(' ');
}

function storedPrompt(sessions: Sessions, sessionID: string, messageID: string): UserMessageInfo {
  const message = sessions.messages(sessionID).get(messageID);
  if (!message) throw notFound('Message', messageID);
  if (message.info.role !== 'user') throw badRequest('Only a prompt can be answered again.');
  return message.info;
}
