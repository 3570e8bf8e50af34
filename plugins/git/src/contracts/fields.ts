import { z } from 'zod';

export const MAX_PATH_LENGTH = 32_768;

/** The absolute path of a folder. */
export const Directory = z.string().min(1).max(MAX_PATH_LENGTH);
export const DirectoryInput = z.object({ directory: Directory });

export const RefName = z.string().min(1).max(255);
