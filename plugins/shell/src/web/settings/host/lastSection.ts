import { storedValue } from '@vorn/kernel/react';
import { z } from 'zod';

/** The page that was shown last, by its local id. */
export const lastSection = storedValue('shell:settings-last-section', z.string(), '');
