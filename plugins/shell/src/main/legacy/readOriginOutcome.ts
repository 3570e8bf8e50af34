import { readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { OnboardingState } from '../../contracts';

/** How the first run of the earlier program ended. A file that can't be read now is tried again another time. */
export async function readOriginOutcome(storageFolder: string): Promise<OnboardingState | undefined> {
  let text: string;
  try {
    text = await readFile(join(dirname(storageFolder), 'vorn-ui', 'onboarding.json'), 'utf8');
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined;
    throw error;
  }
  try {
    const { outcome, version } = JSON.parse(text) as Record<string, unknown>;
    return OnboardingState.safeParse({ outcome, version: typeof version === 'number' ? version : null }).data;
  } catch {
    return undefined;
  }
}
