/*
 * Turns the course of a visit into telemetry events and tells the usage record when visits begin
 * and end. `entered` opens the visit, the note methods and `settingsChanged` add to it,
 * `visitEnded` may attach the measured summary, and `exited` reports the totals and clears it. A
 * summary must therefore arrive before `exited`. What outlives the visit is `#lastExit`: prompts
 * sent afterwards in its session are counted there, and the next entry reads them to tell a round
 * trip.
 */
import { countBucket, daysSince, durationBucket, type PluginSdk, recordOf, roundToTen, trackEvent } from '@vorn/kernel';
import { effectiveReadingBackground, type ReadingSettings } from '@vorn/ui/themes';
import type { ReadingPreferences } from './readingPreferences';
import { type ReadingUsage, readingUsageObject } from './readingUsage';

const LONGEST_VISIT_S = 14_400;
const LONGEST_PAUSE_S = 86_400;
/** Who comes back this soon after a visit, and has written meanwhile, goes to and fro between reading and answering. */
const ROUND_TRIP_MS = 600_000;

/**
 * Typed by the keys of `ReadingSettings`, so a new setting does not compile until it has an event
 * name here.
 */
const SETTING_NAMES: Record<keyof ReadingSettings, string> = {
  background: 'background',
  dimOtherParagraphs: 'dimming',
  font: 'font',
  textSizeStep: 'text-size',
  lineSpacing: 'line-spacing',
  columnWidth: 'column-width',
};

/**
 * These names are both the keys of `VisitSummary` and fields of the exit event, where the numbers
 * are sent as buckets.
 */
const COUNTS = [
  'blocksVisited',
  'movesByKeys',
  'movesByScroll',
  'movesByPointer',
  'copies',
  'typingAttempts',
  'findAttempts',
] as const;

interface VisitSummary extends Record<(typeof COUNTS)[number], number> {
  durationSeconds: number;
  activeSeconds: number;
  maxBlockPct: number;
}

interface Visit {
  workSessionId: string;
  target: { kind: string };
  startedAt: number;
}

const secondsBetween = (from: number, to: number) => Math.round((to - from) / 1000);

/** Tells how long texts are read in the whole window: to the record of it, and as events. Never what is read. */
export class ReadingReports {
  readonly #sdk: Pick<PluginSdk, 'domainObjects'>;
  readonly #preferences: () => ReadingPreferences;
  readonly #now: () => number;
  /** Of the open visit. */
  #visit:
    | { settingsChanged: number; savesCreated: number; isReplyFinished: boolean; summary?: VisitSummary }
    | undefined;
  #lastExit: { at: number; workSessionId: string; hasCopied: boolean; prompts: number } | undefined;

  constructor(sdk: Pick<PluginSdk, 'domainObjects'>, preferences: () => ReadingPreferences, now = Date.now) {
    this.#sdk = sdk;
    this.#preferences = preferences;
    this.#now = now;
  }

  track(event: string, data: Record<string, unknown> = {}): void {
    trackEvent(this.#sdk, event, data);
  }

  async entered(
    { workSessionId }: { workSessionId: string },
    target: { kind: string; block: number },
    source: string,
    { blockCount, streaming }: { blockCount: number; streaming: boolean },
  ): Promise<void> {
    // Set before the wait below, so that changes and saves made while the record answers count for
    // this visit.
    this.#visit = { settingsChanged: 0, savesCreated: 0, isReplyFinished: false };
    const { settings, appMode } = this.#preferences();
    const before = await this.#recordEntry();
    const now = this.#now();
    this.#reportRoundTrip(workSessionId, now);
    const lastExit = before?.lastFocusExit?.at;
    // Counting from one lets the last block reach 100; an empty text would divide by zero.
    const startBlockPct = blockCount === 0 ? 0 : roundToTen(((target.block + 1) / blockCount) * 100);
    this.track('focus-entered', {
      surface: target.kind,
      source,
      isFirstTime: !before?.focusVisits,
      lifetimeVisits: countBucket((before?.focusVisits ?? 0) + 1),
      daysSinceLastVisit: daysSince(before?.lastFocusEnteredAt ?? null, now),
      secondsSinceLastExit: lastExit === undefined ? null : Math.min(LONGEST_PAUSE_S, secondsBetween(lastExit, now)),
      blockCount: countBucket(blockCount),
      startBlockPct,
      streaming,
      background: effectiveReadingBackground(settings, appMode),
      dimOtherParagraphs: settings.dimOtherParagraphs,
      font: settings.font,
    });
  }

  entryFailed(reason: string): void {
    this.track('focus-entry-failed', { reason });
  }

  visitEnded(summary: VisitSummary): void {
    if (this.#visit) this.#visit.summary = summary;
  }

  exited({ workSessionId, target, startedAt }: Visit, exitReason: string): void {
    // The defaults let an exit be reported even when no visit is open here.
    const { settingsChanged = 0, savesCreated = 0, isReplyFinished = false, summary } = this.#visit ?? {};
    const now = this.#now();
    // Measured time wins over the clock. The bucket is taken from the full seconds and the cap
    // applies to `durationSeconds`, so 20,000 seconds are sent as 14,400.
    const seconds = summary?.durationSeconds ?? secondsBetween(startedAt, now);
    this.track('focus-exited', {
      surface: target.kind,
      exitReason,
      duration: durationBucket(seconds),
      durationSeconds: Math.min(LONGEST_VISIT_S, seconds),
      activeSeconds: Math.min(LONGEST_VISIT_S, summary?.activeSeconds ?? 0),
      ...Object.fromEntries(COUNTS.map((name) => [name, countBucket(summary?.[name] ?? 0)])),
      maxBlockPct: roundToTen(summary?.maxBlockPct ?? 0),
      settingsChanged: countBucket(settingsChanged),
      savesCreated: countBucket(savesCreated),
      replyFinishedWhileReading: isReplyFinished,
    });
    // A new exit replaces the former one and starts its prompts at 0, so they belong to the latest
    // pause.
    this.#lastExit = { at: now, workSessionId, hasCopied: (summary?.copies ?? 0) > 0, prompts: 0 };
    this.#visit = undefined;
    // Only a count is missing then.
    void this.#usage?.recordFocusExited().catch(() => {});
  }

  settingsChanged(patch: Partial<ReadingSettings>): void {
    // Counts calls, not fields: a patch with two fields adds one here and sends two events.
    if (this.#visit) this.#visit.settingsChanged++;
    for (const [field, value] of Object.entries(recordOf(patch))) {
      const setting = SETTING_NAMES[field as keyof ReadingSettings];
      this.track('reading-setting-changed', { setting, value: value ?? null, surface: 'focus' });
    }
  }

  settingsOpened(): void {
    this.track('reading-control-opened', { surface: 'focus' });
  }

  noteSaved(): void {
    if (this.#visit) this.#visit.savesCreated++;
  }

  noteReplyFinished(): void {
    if (this.#visit) this.#visit.isReplyFinished = true;
  }

  notePromptSent(workSessionId: string): void {
    if (this.#lastExit?.workSessionId === workSessionId) this.#lastExit.prompts++;
  }

  /**
   * Looked up on each use, since the object may come or go while this one lives.
   */
  get #usage() {
    return this.#sdk.domainObjects.get(readingUsageObject)?.methods;
  }

  /** The record as it was before; undefined when nobody keeps one. */
  #recordEntry(): Promise<ReadingUsage | undefined> {
    // A missing object and a call that rejects both end as undefined, so the entry event is sent
    // all the same.
    return Promise.resolve(this.#usage?.recordFocusEntered()).catch(() => undefined);
  }

  #reportRoundTrip(workSessionId: string, now: number): void {
    const last = this.#lastExit;
    // A missing exit fails the first comparison. With an exit at 0, a return at 540,000 ms after
    // two prompts passes and reports 540 seconds; at 600,000 ms it no longer does.
    if (last?.workSessionId !== workSessionId || last.prompts === 0 || now - last.at >= ROUND_TRIP_MS) return;
    this.track('focus-round-trip', {
      secondsInChat: secondsBetween(last.at, now),
      promptsSent: countBucket(last.prompts),
      copiedInFocus: last.hasCopied,
    });
  }
}
