/*
 * Flattens a when clause into one record per key, and words each record as a line that sets the
 * wanted value beside the present one.
 */
import type { WhenClause } from '@vorn/kernel';
import type { RendererKernel } from '@vorn/kernel/window';
import { onOrOff } from './types';

export interface Condition {
  key: string;
  expected: boolean;
}

/**
 * A missing clause or list adds no conditions.
 */
export const conditionsOf = ({ all = [], none = [] }: WhenClause = {}): Condition[] => [
  ...all.map((key) => ({ key, expected: true })),
  ...none.map((key) => ({ key, expected: false })),
];

/** With what the key is in this window now. */
export const conditionText = ({ contextKeys }: RendererKernel, { key, expected }: Condition) =>
  `${key} must be ${onOrOff(expected)} — now ${onOrOff(contextKeys.get(key))}`;
