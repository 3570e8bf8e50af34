/*
 * Checks single values from callers' options: one that passes is returned unchanged with its
 * narrower type, so a check can stand right inside an assignment, and one that fails throws a
 * TovrelError with the owner and the key in its text. The two optional checks put the caller's
 * fallback in place of undefined without checking that fallback, while null is refused. Where a
 * range follows requireNumber, NaN has already been turned away before anything is compared.
 */
import { describeValue } from './describeValue';
import { suggestionText } from './suggestOption';
import { throwTovrelError } from './TovrelError';

/** A number that is not NaN. Infinities pass. */
export function requireNumber(owner: string, key: string, value: unknown): number {
  if (typeof value === 'number' && !Number.isNaN(value)) return value;
  return throwTovrelError(owner, `'${key}' must be a number, got ${describeValue(value)}`);
}

/** With `above`, `min` itself is too little. */
export function checkNumber(
  owner: string,
  key: string,
  value: unknown,
  min = -Infinity,
  max = Infinity,
  above = false,
): number {
  const number = requireNumber(owner, key, value);
  // Infinity passes under the default `max`. With min 0, max 1 and `above`, 0 fails and 1 passes.
  if (number <= max && (above ? number > min : number >= min)) return number;
  const open = above ? `above ${min}` : `${min} or more`;
  const closed = above ? `above ${min} and up to ${max}` : `from ${min} to ${max}`;
  return throwTovrelError(owner, `'${key}' must be ${max === Infinity ? open : closed}, got ${number}`);
}

export function checkEnum<Value extends string>(
  owner: string,
  key: string,
  value: unknown,
  allowed: readonly Value[],
): Value {
  // Returns the entry of the list, not the input, which gives the result its narrow type without a
  // cast.
  const found = allowed.find((candidate) => candidate === value);
  if (found !== undefined) return found;
  const list = allowed.map((candidate) => `'${candidate}'`).join(' | ');
  const suggestion = typeof value === 'string' ? suggestionText(value, allowed) : '';
  return throwTovrelError(owner, `'${key}' ${describeValue(value)} is not valid - expected ${list}${suggestion}`);
}

export function checkBoolean(owner: string, key: string, value: unknown): boolean {
  if (typeof value === 'boolean') return value;
  return throwTovrelError(owner, `'${key}' must be true or false, got ${describeValue(value)}`);
}

export function optionalPositive(
  owner: string,
  key: string,
  value: unknown,
  otherwise: number,
  zeroAllowed = false,
): number {
  if (value === undefined) return otherwise;
  const number = requireNumber(owner, key, value);
  // Infinity is refused here, unlike in checkNumber with its default `max`.
  if (Number.isFinite(number) && (number > 0 || (zeroAllowed && number === 0))) return number;
  return throwTovrelError(owner, `'${key}' must be ${zeroAllowed ? '0 or more' : 'more than 0'}, got ${number}`);
}

export function optionalWholeNumber(
  owner: string,
  key: string,
  value: unknown,
  otherwise: number,
  min = 1,
  max = Infinity,
): number {
  if (value === undefined) return otherwise;
  // Number.isInteger is false for NaN and both infinities, so they need no test of their own.
  if (typeof value === 'number' && Number.isInteger(value) && value >= min && value <= max) return value;
  const range = max === Infinity ? `${min} or more` : `from ${min} to ${max}`;
  return throwTovrelError(owner, `'${key}' must be a whole number ${range}, got ${describeValue(value)}`);
}
