import type { PrefixCheckReason } from '../../contracts';

export type PrefixAvailability =
  | { status: 'idle' | 'checking' | 'available' | 'error' }
  | { status: 'unavailable'; reason: PrefixCheckReason };

/** The folder of an environment, with the separator that its place has. */
export function joinEnvironmentPrefix(location: string, name: string): string {
  const folder = location.replace(/[\\/]+$/, '');
  return name === '' ? folder : `${folder}${location.includes('\\') ? '\\' : '/'}${name}`;
}

interface Place {
  prefix: string;
  location: string;
  name: string;
}

/** What keeps an environment from being made there; undefined when nothing does, or when it is not known yet. */
export function prefixAvailabilityMessage(
  availability: PrefixAvailability,
  { prefix, location, name }: Place,
): string | undefined {
  if (availability.status === 'error') {
    return "Couldn't check whether this location is available. Edit the name or location to try again.";
  }
  if (availability.status !== 'unavailable') return undefined;
  const sentences: Record<PrefixCheckReason, string> = {
    'exists-environment': `An environment already exists at ${prefix}. Choose a different name or location.`,
    'exists-file': `A file already exists at ${prefix}. Choose a different name or location.`,
    'reserved-name': `"${name}" is reserved by conda. Choose a different name.`,
    'invalid-path': 'The location must be an absolute path to a folder.',
    'not-writable': `You don't have permission to create environments in ${location}.`,
    inaccessible: `Couldn't access ${prefix}. Check the location's permissions.`,
  };
  return sentences[availability.reason];
}
