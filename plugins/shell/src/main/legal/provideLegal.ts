import { access, readFile } from 'node:fs/promises';
import { hostServicesOf, type PluginSdk } from '@vorn/kernel';
import { type LegalDocument, legalObject } from '../../contracts';

const FILES: Record<LegalDocument, string> = {
  'third-party-notices': 'THIRD_PARTY_NOTICES.txt',
  'chromium-notices': 'LICENSES.chromium.html',
};

/** The notices that come with the packaged program. */
export function provideLegal(sdk: PluginSdk): void {
  const { assets } = hostServicesOf(sdk);
  const locate = async (document: LegalDocument): Promise<string | null> => {
    try {
      const path = assets.resolve(`resources/${FILES[document]}`);
      await access(path);
      return path;
    } catch {
      return null;
    }
  };
  sdk.domainObjects.provide(legalObject, () => ({
    initialState: {},
    methods: {
      locate: ({ document }) => locate(document),
      async read({ document }) {
        const path = await locate(document);
        return path === null ? null : readFile(path, 'utf8');
      },
    },
  }));
}
