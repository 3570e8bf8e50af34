import { setTimeout as pause } from 'node:timers/promises';
import { HttpError } from '../http/errors';

/** Something that goes wrong on purpose, so that tests see what the program makes of it. */
export type Fault = {
  /** The endpoint as the client names it: `session.messages`. */
  endpoint: string;
  status?: number;
  body?: Record<string, unknown>;
  /** Milliseconds before the answer. */
  delay?: number;
  /** No answer before something else is planned. */
  held?: boolean;
  /** How many calls it hits; without it, all. */
  times?: number;
};

export class Faults {
  #planned: Fault[] = [];
  #held: (() => void)[] = [];

  /** Takes the place of what was planned before. */
  plan(faults: Fault[]): void {
    this.#planned = faults.map((fault) => ({ ...fault }));
    for (const release of this.#held.splice(0)) release();
  }

  async apply(endpoint: string): Promise<void> {
    const fault = this.#planned.find((candidate) => candidate.endpoint === endpoint && candidate.times !== 0);
    if (!fault) return;
    if (fault.times !== undefined) fault.times -= 1;
    if (fault.held) await new Promise<void>((resolve) => this.#held.push(resolve));
    if (fault.delay) await pause(fault.delay);
    if (fault.status === undefined) return;
    throw new HttpError(fault.status, 'PlannedError', 'This call fails on purpose.', { fields: fault.body });
  }
}
