/*
 * Defines the shape of the usage record and the two calls that `ReadingReports` makes on it, one
 * at entry and one at exit.
 */
import { defineDomainObject, defineMethod, noValue } from '@vorn/kernel';
import { z } from 'zod';

/**
 * Both times may be null; the reports then send null for the days or seconds since.
 */
export const ReadingUsage = z.object({
  focusVisits: z.int().min(0),
  lastFocusEnteredAt: z.number().nullable(),
  lastFocusExit: z.object({ at: z.number() }).nullable(),
});
export type ReadingUsage = z.infer<typeof ReadingUsage>;

export const readingUsageObject = defineDomainObject({
  id: 'vorn.shell/reading-usage',
  home: 'main',
  description: 'Local counts of Focus visits, for content-free telemetry only.',
  state: ReadingUsage,
  methods: {
    /** Answers the usage as it was before this visit. */
    recordFocusEntered: defineMethod(noValue, ReadingUsage),
    recordFocusExited: defineMethod(noValue, noValue),
  },
});
