/*
 * Wraps the session calls of a client in two independent ways. wrapClientWithPromptPreparation
 * fills each body with the pane's choices through preparePromptBody, then sends it as a prompt or,
 * if its text matches a server command, as that command, and reports success and failure to the
 * pane. wrapClientWithMcpWarmup leaves the bodies alone and asks for the tool servers' state
 * beside each call; it remembers its wrappers by client.
 */
import type { AgentClient, PromptPart } from '@vorn/agent-client';
import { overrideGroup } from './overrideGroup';
import { type ModelChoice, type PromptChoices, preparePrompt } from './preparePrompt';

export interface PromptOptions extends PromptChoices {
  onPrompted?: (chatId: string) => void;
  onPromptFailed?: (chatId: string, error: unknown) => void;
  /** A command that was taken as sent has failed after all. */
  onCommandFailed?: (chatId: string, error: unknown) => void;
}

type Body = Record<string, unknown> & { sessionID?: unknown; parts?: PromptPart[]; text?: unknown };

const isModelChoice = (model: unknown): model is ModelChoice =>
  typeof model === 'object' && model !== null && 'providerID' in model && 'modelID' in model;

async function preparePromptBody(given: Body, options: PromptOptions) {
  const { sessionID, parts = [], variant, system } = given;
  const chatId = typeof sessionID === 'string' ? sessionID : undefined;
  // The pane's model comes before that of the body. Handing it over as getModel lets preparePrompt
  // ready whichever of the two is used.
  const getModel = () => options.getModel?.() ?? (isModelChoice(given.model) ? given.model : undefined);
  // The command is kept out of ready, which is spread over the given body: there it would replace
  // the command name in a direct call of session.command.
  const { command, ...ready } = await preparePrompt(chatId, parts, { ...options, getModel });
  // Both texts are kept, the pane's first: "A" and "B" become "A", an empty line, "B".
  const systems = [ready.system, system].filter((text) => typeof text === 'string' && text !== '');
  // Later entries win: the pane's agent and model replace the given ones, but a given variant that
  // is not empty replaces the pane's.
  const body: Body = {
    ...given,
    ...ready,
    ...(typeof variant === 'string' && variant !== '' && { variant }),
    ...(systems.length > 0 && { system: systems.join('\n\n') }),
    snapshotInitialization: 'wait',
  };
  // A body without parts must not get the empty list that stood in for them above.
  if (!given.parts) delete body.parts;
  return { body, command };
}

/** The command endpoint takes the model as one text. */
function withModelText({ model, ...body }: Body): Body {
  // A choice of provider "a" and model "b" becomes "a/b". A text stays as it is, and anything else
  // leaves the model out.
  const text = isModelChoice(model) ? `${model.providerID}/${model.modelID}` : model;
  return { ...body, ...(typeof text === 'string' && text !== '' && { model: text }) };
}

/** Every prompt gets what the pane has chosen; a prompt that is one of the server's commands runs that command. */
export function wrapClientWithPromptPreparation<Client extends Pick<AgentClient, 'session'>>(
  client: Client,
  options: PromptOptions,
): Client {
  return overrideGroup(client, 'session', (session) => {
    const reporting =
      <Args extends unknown[]>(call: (body: Body, ...rest: Args) => Promise<unknown>) =>
      async (body: Body, ...rest: Args) => {
        try {
          // The await is needed: without it a rejected call would leave this block before the
          // catch could report it. Errors while the body is prepared are caught here too.
          return await call(body, ...rest);
        } catch (error) {
          if (typeof body.sessionID === 'string') options.onPromptFailed?.(body.sessionID, error);
          throw error;
        }
      };
    const prompted = ({ sessionID }: Body) => {
      if (typeof sessionID === 'string') options.onPrompted?.(sessionID);
    };
    const runCommand = session.command as (body: Body, ...rest: unknown[]) => Promise<unknown>;

    const prompt = (name: 'prompt' | 'promptAsync') =>
      reporting(async (given, ...rest: unknown[]) => {
        const { body, command } = await preparePromptBody(given, options);
        if (!command) {
          const answer = await (session[name] as typeof runCommand)(body, ...rest);
          prompted(body);
          return answer;
        }
        const { sessionID, agent, variant, model } = body;
        // The command gets only these fields; the parts and the system text of the body do not go
        // along.
        const commandBody = withModelText({
          sessionID,
          command: command.name,
          arguments: command.arguments,
          ...(agent !== undefined && { agent }),
          ...(variant !== undefined && { variant }),
          model,
          snapshotInitialization: 'wait',
        });
        const run = runCommand(commandBody, ...rest);
        if (name === 'prompt') {
          const answer = await run;
          prompted(body);
          return answer;
        }
        // The answer comes when the command has ended. Until then the turn is seen through its events.
        run.catch((error: unknown) => {
          // The wrapper around this call has returned by now and cannot report the error, so both
          // callbacks are called here, after onPrompted.
          if (typeof sessionID !== 'string') return;
          options.onPromptFailed?.(sessionID, error);
          options.onCommandFailed?.(sessionID, error);
        });
        prompted(body);
        return undefined;
      });

    // A direct command uses only the prepared body, even if its parts match another command, and
    // it does not call onPrompted.
    return {
      prompt: prompt('prompt'),
      promptAsync: prompt('promptAsync'),
      command: reporting(async (given, ...rest: unknown[]) =>
        runCommand(withModelText((await preparePromptBody(given, options)).body), ...rest),
      ),
    };
  });
}

const PROMPTING = ['prompt', 'promptAsync', 'command', 'shell'] as const;
/**
 * Keyed by the client before wrapping, so asking twice gives the same wrapper. A wrapper is no key
 * itself: passed in again, it would get a second layer.
 */
const warmed = new WeakMap<object, object>();

/** Asks for the state of the tool servers with every prompt: the agent server then connects them while it waits. */
export function wrapClientWithMcpWarmup<Client extends Pick<AgentClient, 'session' | 'mcp'>>(client: Client): Client {
  const known = warmed.get(client);
  if (known) return known as Client;
  // A rejected request is ignored, so tool servers that do not answer cannot make a prompt fail.
  const ping = () => void client.mcp.status().catch(() => {});
  const wrapped = overrideGroup(client, 'session', (session) =>
    Object.fromEntries(
      PROMPTING.filter((name) => name in session).map((name) => [
        name,
        (...args: unknown[]) => {
          // Nothing waits for it: the call goes out right after.
          ping();
          return (session[name as keyof typeof session] as (...values: unknown[]) => unknown)(...args);
        },
      ]),
    ),
  );
  // The first request goes out with the wrapping itself, ahead of any prompt. A client that is
  // already known returns earlier and sends none.
  ping();
  warmed.set(client, wrapped);
  return wrapped;
}
