import type { IncomingHttpHeaders, ServerResponse } from 'node:http';
import { z } from 'zod';

/** What a request says beside the fields of its endpoint. */
export type CallContext = {
  /** The folder that the request is about; without one, the folder in which the agent was started. */
  directory: string;
  headers: IncomingHttpHeaders;
  /** Aborts when the caller goes away before the answer. */
  signal: AbortSignal;
  /** Adds a header to the answer. */
  setHeader: (name: string, value: string) => void;
  /** For answers that are no JSON value: the handler that takes the response writes all of it. */
  takeResponse: () => ServerResponse;
};

export type Route = { fields: z.ZodType; handle: (fields: never, context: CallContext) => unknown };
export type Routes = Record<string, Route>;

/** An endpoint's answer to calls with exactly these fields. */
export function route<Shape extends z.ZodRawShape>(
  shape: Shape,
  handle: (fields: z.infer<z.ZodObject<Shape, z.core.$strict>>, context: CallContext) => unknown,
): Route {
  return { fields: z.strictObject(shape), handle };
}

/** Fields that travel in the address arrive as text. */
export const queryFlag = z.stringbool();
export const queryNumber = z.coerce.number();
