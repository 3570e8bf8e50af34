import { defineDomainObject, defineMethod } from '@vorn/kernel';
import { z } from 'zod';

/** The context key that is true once the current terms are accepted on this device. */
export const TERMS_ACCEPTED_CONTEXT_KEY = 'vorn.core/termsAccepted';

/** The only version that can be accepted. */
export const CURRENT_TERMS_VERSION = '2026-09-29';

const TermsVersion = z.object({ version: z.string() });

export const TermsState = TermsVersion.extend({
  accepted: z.boolean(),
  /** Milliseconds since the epoch; null while not accepted. */
  acceptedAt: z.number().nullable(),
});
export type TermsState = z.infer<typeof TermsState>;

export const termsObject = defineDomainObject({
  id: 'vorn.core/terms',
  home: 'main',
  description: 'Acceptance of the terms of service on this device.',
  state: TermsState,
  methods: {
    accept: defineMethod(TermsVersion, TermsState),
  },
  events: {
    /** The version was accepted on this device for the first time. */
    accepted: TermsVersion,
    /** An acceptance made on this device was first linked to the signed-in account. */
    linked: TermsVersion,
  },
});
