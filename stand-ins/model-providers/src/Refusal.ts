interface Details {
  type?: string;
  code?: string;
  param?: string;
  /** In seconds. */
  retryAfter?: number;
  /** What a router hands on from the provider behind it. */
  metadata?: object;
  counts?: object;
}

/** A request that the provider does not take. Each provider words its body in its own way. */
export class Refusal extends Error {
  readonly status: number;
  readonly said: string | object;
  readonly details: Details;

  constructor(status: number, said: string | object, details: Details = {}) {
    super(typeof said === 'string' ? said : JSON.stringify(said));
    this.status = status;
    this.said = said;
    this.details = details;
  }
}

export function refuse(message: string, details?: Details): never {
  throw new Refusal(400, message, details);
}
