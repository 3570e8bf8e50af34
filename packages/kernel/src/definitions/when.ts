/*
 * Describes a condition on context keys as plain data and evaluates it against a lookup that the
 * caller passes in.
 */
import { z } from 'zod';
import { isQualifiedId } from '../ids';

const ContextKeyIds = z.array(z.string().refine(isQualifiedId, 'Context keys are qualified: <owner>/<key>'));

/** Holds while every key of `all` is true and none of `none` is. */
export const WhenClause = z.strictObject({ all: ContextKeyIds.optional(), none: ContextKeyIds.optional() });
export type WhenClause = z.infer<typeof WhenClause>;

export function evaluateWhen(clause: WhenClause | undefined, valueOf: (key: string) => unknown): boolean {
  // A missing or empty clause yields two empty lists and therefore holds. Values count by
  // truthiness: a non-empty string satisfies `all` just as `true` does.
  const { all = [], none = [] } = clause ?? {};
  return all.every(valueOf) && !none.some(valueOf);
}

export function whenKeys(clause: WhenClause | undefined): string[] {
  return [...(clause?.all ?? []), ...(clause?.none ?? [])];
}
