/*
 * Defines the contract for the app's legal texts, naming the documents and the two calls that find
 * or read them.
 */
import { defineDomainObject, defineMethod, emptyRecord } from '@vorn/kernel';
import { z } from 'zod';

export const LegalDocument = z.enum(['third-party-notices', 'chromium-notices']);
export type LegalDocument = z.infer<typeof LegalDocument>;

/**
 * `read` takes only `third-party-notices`; the Chromium notices can be located but not read. Both
 * answer null as a normal result, which callers must handle.
 */
export const legalObject = defineDomainObject({
  id: 'vorn.shell/legal',
  home: 'main',
  description: 'The legal documents shipped with the app, shown in About → Legal.',
  state: emptyRecord,
  methods: {
    /** The document's absolute path, or null when it is missing. */
    locate: defineMethod(z.object({ document: LegalDocument }), z.string().nullable()),
    read: defineMethod(z.object({ document: LegalDocument.extract(['third-party-notices']) }), z.string().nullable()),
  },
});
