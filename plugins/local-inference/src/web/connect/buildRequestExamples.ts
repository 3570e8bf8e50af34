/*
 * Builds the address and the curl command of three requests from the server's connection. Each
 * command is a function of the key and is run twice, with the real key to copy and with dots to
 * show, so the two cannot differ elsewhere.
 */
import type { ServerConnection } from '../../contracts';

export interface RequestExample {
  id: string;
  label: string;
  method: 'GET' | 'POST';
  url: string;
  /** With the key, to be copied. */
  command: string;
  /** Without it, to be shown. */
  shownCommand: string;
}

const HIDDEN_KEY = '•'.repeat(8);

/** One word for a shell, whatever it holds. */
const quoted = (word: string) => `'${word.replaceAll("'", "'\\''")}'`;

/** Requests that other programs can send to the server. */
export function buildRequestExamples(
  { baseUrl, apiKey }: Pick<ServerConnection, 'baseUrl' | 'apiKey'>,
  modelId = 'model-id',
): RequestExample[] {
  // Quoted as one word, so that a shell leaves a $ in the key alone.
  const authorization = (key: string) => `-H ${quoted(`Authorization: Bearer ${key}`)}`;
  const request = { model: modelId, messages: [{ role: 'user', content: 'Hello!' }] };
  const example = (
    facts: Pick<RequestExample, 'id' | 'label' | 'method' | 'url'>,
    commandWith: (key: string) => string,
  ) => ({ ...facts, command: commandWith(apiKey), shownCommand: commandWith(HIDDEN_KEY) });

  const modelsUrl = `${baseUrl}/models`;
  const chatUrl = `${baseUrl}/chat/completions`;
  // The options bring their own trailing space: '-N ' gives 'curl -N -sS', and '' gives 'curl
  // -sS'. The key comes last, in a second call, because example supplies it.
  const chatCommand = (options: string, body: object) => (key: string) =>
    [
      `curl ${options}-sS -X POST ${quoted(chatUrl)}`,
      authorization(key),
      `-H ${quoted('Content-Type: application/json')}`,
      `-d ${quoted(JSON.stringify(body))}`,
    ].join(' ');

  return [
    example({ id: 'models', label: 'List models', method: 'GET', url: modelsUrl }, (key) =>
      ['curl -sS', quoted(modelsUrl), authorization(key)].join(' '),
    ),
    example({ id: 'chat', label: 'Chat completions', method: 'POST', url: chatUrl }, chatCommand('', request)),
    example(
      { id: 'chat-stream', label: 'Streaming completions', method: 'POST', url: chatUrl },
      chatCommand('-N ', { ...request, stream: true }),
    ),
  ];
}
