import { z } from 'zod';

/** The schema of a method without input or output and of an event without payload: accepts only an absent value. */
export const noValue = z.undefined();

export const emptyRecord = z.object({});
export type EmptyRecordSchema = typeof emptyRecord;
