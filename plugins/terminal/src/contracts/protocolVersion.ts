import { z } from 'zod';

/** Pane, page and main process speak only the same version: a page left over from an update must not connect. */
export const TERMINAL_PROTOCOL_VERSION = 4;

export const versionField = { protocolVersion: z.literal(TERMINAL_PROTOCOL_VERSION) };
