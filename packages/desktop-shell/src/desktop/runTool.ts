import { execFile } from 'node:child_process';

/** Runs a program of the desktop and answers what it printed; fails with what it complained of. */
export function runTool(program: string, args: readonly string[]): Promise<string> {
  return new Promise((resolve, reject) => {
    execFile(program, [...args], { timeout: 30_000 }, (error, output, complaint) => {
      if (!error) resolve(output);
      else if ('code' in error && error.code === 'ENOENT') reject(new Error(`The program "${program}" is missing.`));
      else reject(new Error(complaint.trim() || error.message));
    });
  });
}

/** A text as `gdbus` wants it. Without the quotes it would read some texts as numbers or lists. */
export const busText = (text: string) => JSON.stringify(Buffer.from(text).toString());

/** Calls a method of a service on the person's message bus. */
export function callBus(service: string, path: string, method: string, ...args: string[]): Promise<string> {
  const destination = ['--dest', service, '--object-path', path, '--method', `${service}.${method}`];
  return runTool('gdbus', ['call', '--session', '--timeout', '5', ...destination, '--', ...args]);
}
