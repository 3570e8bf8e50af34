import { flagContextKey } from '@vorn/kernel';

/** The feature flag that turns on the tools for people who build and debug the app. */
export const DEVELOPER_FLAG = 'developer';
export const whileDeveloping = { all: [flagContextKey(DEVELOPER_FLAG)] };
