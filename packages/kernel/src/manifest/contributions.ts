import type { z } from 'zod';
import type { ContributionEntry, ExtensionPointDefinition } from '../definitions/extensionPoints';
import { WhenClause } from '../definitions/when';

export type ContributionCheck = { ok: true; entry: ContributionEntry } | { ok: false; message: string };

const refuse = (message: string): ContributionCheck => ({ ok: false, message });

/** Every issue of a failed parse as `<path>: <message>`; `root` stands for the value itself. */
export function describeIssues(error: z.ZodError, root = ''): string {
  return error.issues.map(({ path, message }) => `${path.join('.') || root}: ${message}`).join('; ');
}

/** Tells the kernel's own fields of a contribution from those that belong to the point, and checks both. */
export function validateContributionEntry(
  raw: Readonly<Record<string, unknown>>,
  point: ExtensionPointDefinition,
): ContributionCheck {
  const { id, priority = 0, when, ...fields } = raw;
  if (typeof id !== 'string' || id === '') return refuse('Every contribution needs a non-empty string id.');
  if (typeof priority !== 'number' || !Number.isFinite(priority)) {
    return refuse(`"${id}": priority must be a finite number.`);
  }
  const clause = WhenClause.optional().safeParse(when);
  if (!clause.success) return refuse(`"${id}": invalid when condition.`);
  const metadata = point.metadata.safeParse(fields);
  if (!metadata.success) return refuse(`"${id}": ${describeIssues(metadata.error, '(root)')}`);
  return {
    ok: true,
    entry: { id, priority, ...(clause.data && { when: clause.data }), metadata: metadata.data },
  };
}
