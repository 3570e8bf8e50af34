import { isRecord } from '../config/configFile';
import { startOf } from '../cutText';
import type { Tool } from './tool';

export const STRUCTURED_OUTPUT = 'StructuredOutput';

/** Takes the answer of a prompt that asked for a record of a certain shape. */
export const structuredOutputTool = (
  schema: Record<string, unknown>,
  accept: (answer: Record<string, unknown>) => void,
): Tool => ({
  name: STRUCTURED_OUTPUT,
  description: 'Gives the final answer. Call it once, with everything that was asked for.',
  parameters: schema,
  permission: STRUCTURED_OUTPUT,
  takesTurns: false,
  run: async (answer) => {
    accept(answer);
    return { output: 'Answered.' };
  },
});

/**
 * The answer of a model that wrote it down in place of calling the tool: the JSON among its words, or their first line
 * where a single text was wanted. Whoever wanted several texts asks once again, and then takes a line for each, and all
 * that is left for the last.
 */
export function answerInWords(
  words: string,
  schema: Record<string, unknown>,
  isAskedAgain: boolean,
): Record<string, unknown> | undefined {
  const fields = Object.entries((schema['properties'] ?? {}) as Record<string, { type?: string; maxLength?: number }>);
  const begins = [...words.matchAll(/\{\s*"/g)].map(({ index }) => index);
  for (const begin of begins) {
    const value = parseJson(words.slice(begin, words.lastIndexOf('}') + 1));
    if (isRecord(value) && fields.every(([name]) => Object.hasOwn(value, name))) return value;
  }
  const areTexts = fields.length > 0 && fields.every(([, { type }]) => type === 'string');
  if (!areTexts || (!isAskedAgain && (fields.length > 1 || begins.length > 0))) return undefined;

  // Fences stand around an answer, and a line that ends with a colon announces it.
  const lines = words.split('\n').filter((line) => !/^\s*```|:\s*$/.test(line));
  const answer: Record<string, string> = {};
  for (const [index, [name, { maxLength }]] of fields.entries()) {
    const isRest = index > 0 && index === fields.length - 1;
    const next = lines.findIndex((line) => line.trim() !== '');
    const [line = ''] = lines.splice(0, isRest ? 0 : next + 1).slice(-1);
    answer[name] = startOf(isRest ? lines.join('\n').trim() : withoutMarks(line), maxLength ?? Infinity);
  }
  return answer[fields[0]![0]] ? answer : undefined;
}

const withoutMarks = (line: string) =>
  line
    .trim()
    .replace(/^#+ /, '')
    .replace(/^(["'`]|\*\*)((?:(?!\1).)+)\1$/, '$2');

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
