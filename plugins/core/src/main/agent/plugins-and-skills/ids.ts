import { type ConfigWriteOutcome, refused } from '../config-file/outcomes';

const SAFE_ID = /^[a-z0-9](?:[a-z0-9._-]*[a-z0-9])?$/;

export const isSafeId = (id: string): boolean => SAFE_ID.test(id);

/** A refusal for the first id that cannot be part of a file's name. */
export function refuseUnsafeIds(ids: Readonly<Record<string, string>>): ConfigWriteOutcome | undefined {
  const bad = Object.entries(ids).find(([, id]) => !isSafeId(id));
  return bad && refused(`${bad[0]} must be a lowercase filesystem-safe id`);
}
