/*
 * Offers two bundled legal texts to other plugins through one domain object. A document key picks
 * a file name, locate turns it into a reachable path, and read builds on locate, so a text that is
 * not there is answered with null by both.
 */
import { access, readFile } from 'node:fs/promises';
import { hostServicesOf, type PluginSdk } from '@vorn/kernel';
import { type LegalDocument, legalObject } from '../../contracts';

/**
 * The Record type makes the compiler ask for a file name for each LegalDocument key.
 */
const FILES: Record<LegalDocument, string> = {
  'third-party-notices': 'THIRD_PARTY_NOTICES.txt',
  'chromium-notices': 'LICENSES.chromium.html',
};

/** The notices that come with the packaged program. */
function legalResources(sdk: PluginSdk) {
  const { assets } = hostServicesOf(sdk);
  const locate = async (document: LegalDocument): Promise<string | null> => {
    // Both the resolving and the access check may throw; either one means null for the caller.
    try {
      const path = assets.resolve(`resources/${FILES[document]}`);
      await access(path);
      return path;
    } catch {
      return null;
    }
  };
  // A failure of readFile itself, after the path was found, still rejects.
  const read = async (document: LegalDocument): Promise<string | null> => {
    const path = await locate(document);
    return path === null ? null : readFile(path, 'utf8');
  };
  return { locate, read };
}

export function provideLegal(sdk: PluginSdk): void {
  const { locate, read } = legalResources(sdk);
  sdk.domainObjects.provide(legalObject, () => ({
    initialState: {},
    methods: {
      locate: ({ document }) => locate(document),
      read: ({ document }) => read(document),
    },
  }));
}
