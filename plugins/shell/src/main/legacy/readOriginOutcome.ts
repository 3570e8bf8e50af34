import { readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { ifMissing } from '@vorn/kernel';
import { OnboardingState } from '../../contracts';

/** How the first run of the earlier program ended. A file that can't be read now is tried again another time. */
export async function readOriginOutcome(storageFolder: string): Promise<OnboardingState | undefined> {
  const file = join(dirname(storageFolder), 'vorn-ui', 'onboarding.json');
  const text = await readFile(file, 'utf8').catch(ifMissing(undefined));
  if (text === undefined) return undefined;
  try {
    const { outcome, version } = JSON.parse(text) as Record<string, unknown>;
    return OnboardingState.safeParse({ outcome, version: typeof version === 'number' ? version : null }).data;
  } catch {
    return undefined;
  }
}
