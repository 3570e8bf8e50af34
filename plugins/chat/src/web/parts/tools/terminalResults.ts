import { isRecord } from '@vorn/kernel';
import { isCancelledStatus } from '../activity/messageParts';

interface TerminalResult {
  stdout?: string;
  stderr?: string;
  exitCode?: number;
}

const firstOfType = <Value>(isOfType: (value: unknown) => value is Value, ...values: unknown[]): Value | undefined =>
  values.find(isOfType);
const isText = (value: unknown) => typeof value === 'string';
const isNumber = (value: unknown) => typeof value === 'number';

const RESULT_FIELDS = ['stdout', 'output', 'stderr', 'exitCode', 'exit'];

/** A command may print a record of its own, which then is its output like any other text. */
function parseResultRecord(text: string): Record<string, unknown> | undefined {
  try {
    const value: unknown = JSON.parse(text);
    return isRecord(value) && RESULT_FIELDS.some((name) => name in value) ? value : undefined;
  } catch {
    return undefined;
  }
}

/** What a command printed, in whatever form its tool answers. */
export function parseTerminalResult(result: unknown): TerminalResult {
  if (!result) return {};
  const record = typeof result === 'string' ? parseResultRecord(result) : isRecord(result) ? result : {};
  if (!record) return { stdout: result as string };
  const stdout = firstOfType(isText, record.stdout, record.output);
  const stderr = firstOfType(isText, record.stderr);
  const exitCode = firstOfType(isNumber, record.exitCode, record.exit);
  return {
    ...(stdout !== undefined && { stdout }),
    ...(stderr !== undefined && { stderr }),
    ...(exitCode !== undefined && { exitCode }),
  };
}

interface TerminalRun {
  status: { type: string; reason?: string } | undefined;
  exitCode?: number | undefined;
  isError?: boolean | undefined;
}

export function isFailedTerminalRun({ status, exitCode = 0, isError }: TerminalRun): boolean {
  if (status?.type === 'running' || status?.type === 'requires-action' || isCancelledStatus(status)) return false;
  return exitCode !== 0 || isError === true || status?.type === 'incomplete';
}

export function toolResultOutput(result: unknown): string {
  if (typeof result === 'string') return result;
  return isRecord(result) ? (firstOfType(isText, result.output, result.stdout) ?? '') : '';
}

const ESCAPE_SEQUENCES = new RegExp(
  [
    // Instructions to the terminal's window, such as its title: they end with a bell.
    '[\\u001B\\u009B][[\\]()#;?]*(?:(?:(?:(?:;[-a-zA-Z\\d/#&.:=?%@~_]+)*|[a-zA-Z\\d]+(?:;[-a-zA-Z\\d/#&.:=?%@~_]*)*)?\\u0007)',
    // Colours and movements of the cursor.
    '(?:(?:\\d{1,4}(?:;\\d{0,4})*)?[\\dA-PR-TZcf-nq-uy=><~]))',
  ].join('|'),
  'g',
);

/** What a terminal would show as plain text. */
export const stripAnsi = (text: string): string => text.replace(ESCAPE_SEQUENCES, '').replace(/\r\n?/g, '\n');

const TASK_RESULT = /<(task_result|task_error)>\s*([\s\S]*?)\s*<\/\1>/i;

/** What a subagent reported, without the marks around it. */
export const taskResultText = (text: string): string => TASK_RESULT.exec(text)?.[2]?.trim() || text.trim();

export const isTaskError = (text: string): boolean => /<task_error>/i.test(text);
