import { isRecord } from '@vorn/kernel';
import type { WorkStyle } from '../../contracts';
import { changesBetween, readSection, withoutReviewFirstRules, withReviewFirstRules } from './planSection';
import { areRulesInForce, hasAllRules, sameRule, type PermissionSection } from './reviewFirstRules';

/** What the agent server does for permission rules. */
export interface PermissionClient {
  /** The `permission` section of the user's configuration; it may be absent or a single action. */
  readGlobalPermission(): Promise<unknown>;
  /** Merged into the section; null deletes. */
  updateGlobalPermission(permission: unknown): Promise<void>;
  disposeInstances(): Promise<void>;
}

/** Writes the rules of a work style into the agent's configuration, and gives the user's own rules back. */
export class WorkStyleWriter {
  /** What the section was, or would be by now, without the review-first rules. */
  #before: { stored: unknown; section: PermissionSection } | undefined;
  /** The last change may have been carried out in part only. */
  #isBroken = false;

  async apply(style: WorkStyle, client: PermissionClient): Promise<void> {
    const stored = await client.readGlobalPermission();
    const current = readSection(stored);
    if (this.#isBroken) this.#takeBack(current);
    const isReviewFirst = style === 'human-in-the-loop';
    const changes = isReviewFirst ? this.#planReview(stored, current) : this.#planAutonomy(stored, current);

    // The user's own rules are remembered until the last change has succeeded: a retry goes on from there.
    this.#isBroken ||= changes.length > 0;
    for (const change of changes) await client.updateGlobalPermission(change);
    this.#isBroken = false;
    if (!isReviewFirst) this.#before = undefined;
    if (changes.length > 0) await client.disposeInstances();
  }

  #planReview(stored: unknown, current: PermissionSection): unknown[] {
    this.#before ??= { stored, section: current };
    if (areRulesInForce(current)) return [];
    const own = this.#isBroken ? this.#before.section : current;
    return changesBetween(isRecord(stored) ? current : {}, withReviewFirstRules(own));
  }

  #planAutonomy(stored: unknown, current: PermissionSection): unknown[] {
    // Rules that the user has changed since are the user's.
    if (!this.#before || (!this.#isBroken && !hasAllRules(current))) return [];
    if (!this.#isBroken) this.#takeBack(current);
    const { section, stored: storedBefore } = this.#before;
    if (sameRule(section, current)) return [];
    const wasNoRecord = !isRecord(storedBefore) && sameRule(section, readSection(storedBefore));
    return wasNoRecord ? [storedBefore ?? null] : changesBetween(isRecord(stored) ? current : {}, section);
  }

  #takeBack(current: PermissionSection): void {
    if (!this.#before) return;
    const section = withoutReviewFirstRules(current, this.#before.section, { isBroken: this.#isBroken });
    this.#before = { ...this.#before, section };
  }
}
