import { isRecord } from '../config/configFile';

/** Puts right what some servers get wrong in a stream of events, and the providers' packages do not take. */
export function mendEvents() {
  const decoder = new TextDecoder();
  const encoder = new TextEncoder();
  /** A line that has begun. */
  let line = '';
  /** What the newest event says, and whether a blank line has ended it. */
  let data = '';
  let isOpen = false;
  /** What has come as long as there was no event. */
  let answer = '';

  const read = (whole: string) => {
    if (whole.trim() === '') isOpen = false;
    if (!whole.startsWith('data:')) {
      if (data === '') answer += whole;
      return whole;
    }
    const said = whole.slice('data:'.length).trim();
    data = isOpen ? `${data}\n${said}` : said;
    isOpen = true;
    return said.includes('"usage"') ? withChoices(whole, said) : whole;
  };

  const stream = new TransformStream<Uint8Array, Uint8Array>({
    transform(piece, controller) {
      const [first = '', ...others] = decoder.decode(piece, { stream: true }).split('\n');
      line += first;
      const whole: string[] = [];
      for (const next of others) {
        whole.push(`${read(line)}\n`);
        line = next;
      }
      if (whole.length > 0) controller.enqueue(encoder.encode(whole.join('')));
    },
    flush(controller) {
      const last = line && read(line);
      // An event counts from the blank line behind it on. Half a one must not.
      const end = isOpen && isWhole(data) ? '\n\n' : '';
      const events = data === '' ? eventsOf(answer) : '';
      if (events !== '') data = '[DONE]';
      controller.enqueue(encoder.encode(last + end + events));
    },
  });
  return { stream, isDone: () => data === '[DONE]' };
}

/** Small servers answer with a whole chat completion, though they were asked for its pieces. It becomes a single one. */
function eventsOf(answer: string): string {
  const completion = parse(answer);
  if (!isRecord(completion) || !Array.isArray(completion.choices)) return '';
  const choices = completion.choices.filter(isRecord).map(({ message, ...choice }) => ({
    ...choice,
    delta: isRecord(message) ? { ...message, tool_calls: numbered(message.tool_calls) } : {},
  }));
  return `\n\ndata: ${JSON.stringify({ ...completion, choices })}\n\ndata: [DONE]\n\n`;
}

/** Pieces say to which call they belong. */
const numbered = (calls: unknown) =>
  Array.isArray(calls) ? calls.map((call, index) => ({ index, ...call })) : undefined;

/** In chat completions, whose events have no type, the one that counts the tokens may lack its empty list. */
function withChoices(line: string, data: string): string {
  const event = parse(data);
  const isLacking = isRecord(event) && 'usage' in event && !('type' in event) && (event['choices'] ?? null) === null;
  return isLacking ? `data: ${JSON.stringify({ ...event, choices: [] })}` : line;
}

const isWhole = (data: string) => data === '[DONE]' || parse(data) !== undefined;

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
