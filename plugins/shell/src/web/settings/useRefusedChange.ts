import { useSdk } from '@vorn/kernel/react';
import { tellFailure } from '@vorn/plugin-shell/contracts';

/** Tells why a change was not saved. The page itself goes on showing what is. */
export const useRefusedChange = (): ((error: unknown) => void) => tellFailure(useSdk(), 'Could not save the change');
