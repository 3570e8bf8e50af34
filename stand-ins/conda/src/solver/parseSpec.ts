import { RequestFailure } from '../failures';

export interface Spec {
  channel?: string;
  name: string;
  /** The name with its version, without the channel. */
  text: string;
}

/** Reads `channel::name>=1.2`. What the solver cannot take would end the process, so it is refused here. */
export function parseSpec(spec: string): Spec {
  const [, channel, text = ''] = /^(?:(.*)::)?(.*)$/s.exec(spec) ?? [];
  const [, name] = /^([\w.-]+)(?=$|[\s=<>!~[])/.exec(text) ?? [];
  if (name === undefined) throw invalidSpec(spec);
  return { name: name.toLowerCase(), text, ...(channel && { channel }) };
}

export const invalidSpec = (spec: string, why = '') =>
  new RequestFailure(`Invalid spec '${spec}'${why && `: ${why}`}`, 'conda:validation');
