// Plays the model. What it says depends only on the request, as with a real one.
import type { Answer, Call, Message, Question, Tool } from './formats/Format';

/** The words that a line of the prompt can begin with. */
const WORDS = /^(steps|say|long|ends|fault|play(?= *[[{]))\b[ \t]*(.*)$/gm;

/** Two prompts without an answer between them are often sent as one: the newer counts. */
const lastWordIn = (text: string) => [...text.matchAll(WORDS)].at(-1);

interface Task {
  word: string | undefined;
  rest: string;
  /** How often the model has called tools since. */
  step: number;
  results: readonly Message[];
}

/** The last thing that the person asked, and what has happened since. */
function readTask(conversation: readonly Message[]): Task {
  const at = conversation.findLastIndex(({ role, text }) => role === 'user' && lastWordIn(text));
  const [, word, rest = ''] = lastWordIn(conversation[at]?.text ?? '') ?? [];
  const since = conversation.slice(at + 1);
  return {
    word,
    rest: rest.trim(),
    step: since.filter(({ role, calls }) => role === 'assistant' && calls.length > 0).length,
    results: since.filter(({ role }) => role === 'tool'),
  };
}

type Played = Partial<Answer> & {
  /** What goes wrong before, as behind the word "fault". */
  fault?: string;
};

const playedAt = ({ rest, step }: Task): Played | undefined => [JSON.parse(rest) as Played | Played[]].flat().at(step);

/** What goes wrong at this step, and how often. */
export function faultIn(conversation: readonly Message[]): string | undefined {
  const task = readTask(conversation);
  if (task.word === 'play') return playedAt(task)?.fault;
  return task.word === 'fault' ? task.rest : undefined;
}

export function play({ conversation, tools }: Question): Answer {
  const task = readTask(conversation);
  return { reasoning: `Let me think about step ${task.step + 1}. 考えます 🤔`, calls: [], ...answerTo(task) };

  function answerTo({ word, rest }: Task): Partial<Answer> {
    switch (word) {
      case 'steps':
        return playSteps(tools, task);
      case 'say':
        return { text: rest };
      case 'play':
        return playedAt(task) ?? { text: 'Played to the end.' };
      case 'long':
        return { text: longText(Number(rest) || 1000) };
      case 'ends':
        return { text: 'This is only half of what I was going to', ending: rest };
      case 'fault':
        return { text: 'The fault is over; this is the answer.' };
      default: {
        const heard = conversation.findLast(({ role }) => role === 'user')?.text ?? '';
        return { text: `I read: ${heard.trim().slice(0, 200)}` };
      }
    }
  }
}

/** Two calls side by side, one more, then a summary. */
function playSteps(tools: readonly Tool[], { step, results }: Task): Partial<Answer> {
  const [first, second = first] = harmless(tools);
  if (first && second && step === 0)
    return { text: 'I look at two things at once.', calls: [callOf(first), callOf(second)] };
  if (second && step === 1) return { calls: [callOf(second)] };
  return { text: `Finished after ${step} steps with ${results.length} results.` };
}

/** Tools that only look come first. */
function harmless(tools: readonly Tool[]): readonly Tool[] {
  const looks = tools.filter(({ name }) => /read|list|glob|grep|search|get|look/i.test(name));
  return looks.length > 0 ? looks : tools;
}

const SAMPLES: Record<string, unknown> = { number: 1, integer: 1, boolean: false, array: [], object: {} };

function callOf({ name, parameters = {} }: Tool): Call {
  const { properties = {}, required = [] } = parameters;
  const sampleOf = (key: string) => {
    const { type = 'string', enum: choices } = properties[key] ?? {};
    if (choices) return choices[0];
    return SAMPLES[String(type).toLowerCase()] ?? (/pattern|query/i.test(key) ? 'README' : 'README.md');
  };
  return { name, input: Object.fromEntries(required.map((key) => [key, sampleOf(key)])) };
}

const longText = (lines: number) =>
  Array.from(
    { length: lines },
    (_, index) => `Line ${index + 1}: größer, 漢字, 😀 and some \`code\` until the line ends.`,
  ).join('\n');
