import { isRecord } from '@vorn/kernel';
import { isRuleKey, REVIEW_FIRST_RULES, sameRule, type PermissionSection } from './reviewFirstRules';

/** A single action stands for a rule about everything. */
export function readSection(stored: unknown): PermissionSection {
  if (isRecord(stored)) return stored;
  return typeof stored === 'string' ? { '*': stored } : {};
}

/** The rules come last, so that nothing overrules them. */
export function withReviewFirstRules(section: PermissionSection): PermissionSection {
  const own = Object.entries(section).filter(([key]) => !isRuleKey(key));
  return { ...Object.fromEntries(own), ...REVIEW_FIRST_RULES };
}

/**
 * The section as it would be without the review-first rules: their keys hold what they held before, and everything
 * stands where it stood. What the user has changed since stays changed.
 */
export function withoutReviewFirstRules(
  current: PermissionSection,
  before: PermissionSection,
  /** A change broke off half-way, so a missing key is missing because of us. */
  { isBroken }: { isBroken: boolean },
): PermissionSection {
  const isOurs = (key: string) => isRuleKey(key) && sameRule(current[key], REVIEW_FIRST_RULES[key]);
  const restored = Object.entries(before).flatMap(([key, value]) => {
    if (Object.hasOwn(current, key) && !isOurs(key)) return [[key, current[key]]];
    return isRuleKey(key) || isBroken ? [[key, value]] : [];
  });
  const added = Object.entries(current).filter(([key]) => !Object.hasOwn(before, key) && !isOurs(key));
  return Object.fromEntries([...restored, ...added]);
}

/**
 * The changes, one after the other, that turn one section into the other. The agent merges a change: keys that exist
 * stay where they are, and new ones come last. So whatever has to move is deleted first.
 */
export function changesBetween(current: PermissionSection, wanted: PermissionSection): PermissionSection[] {
  const places = Object.keys(current);
  const kept = new Set<string>();
  let place = -1;
  for (const [key, value] of Object.entries(wanted)) {
    const next = places.indexOf(key);
    if (next <= place || !sameRule(current[key], value)) break;
    kept.add(key);
    place = next;
  }
  const deleted = places.filter((key) => !kept.has(key)).map((key) => [key, null]);
  const added = Object.entries(wanted).filter(([key]) => !kept.has(key));
  return [deleted, added].filter((entries) => entries.length > 0).map((entries) => Object.fromEntries(entries));
}
