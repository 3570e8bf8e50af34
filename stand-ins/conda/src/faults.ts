import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { z } from 'zod';
import { BASE } from './environments/places';

const Fault = z.object({
  method: z.string(),
  /** Milliseconds before the request is carried out. */
  delay: z.number().default(0),
  /** Fails with this JSON-RPC code. */
  error: z.int().optional(),
  /** Answers this in place of what would be answered. */
  result: z.unknown().optional(),
  /** Never answers. */
  silent: z.boolean().default(false),
  /** Ends the bridge in the middle. */
  exit: z.boolean().default(false),
});
type Fault = z.infer<typeof Fault>;

/** What is planned for a method now. */
export async function plannedFault(method: string): Promise<Fault | undefined> {
  const text = await readFile(join(BASE, 'faults.json'), 'utf8').catch(() => '[]');
  const { data, error } = z.array(Fault).safeParse(parseJson(text));
  if (error) console.error(`faults.json is not used: ${z.prettifyError(error)}`);
  return data?.find((fault) => fault.method === method);
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}
