/*
 * Builds the legal group of the about page from three kinds of rows: a link to the terms,
 * documents read in a dialog, and the Chromium notices, which are shown in their folder. The block
 * holds which document is open; a button sets it and the dialog's `close` clears it.
 */
import { useDomainObject, useSdk } from '@vorn/kernel/react';
import { TERMS_URL } from '@vorn/plugin-core/contracts';
import { legalObject, openLink } from '@vorn/plugin-shell/contracts';
import { Button, SettingRow } from '@vorn/ui';
import { ExternalLink } from 'lucide-react';
import { useState } from 'react';
import { AboutGroup } from './AboutGroup';
import { FileRow } from './FileRow';
import { LegalDocumentDialog, type LegalDocumentView, legalDocumentViews } from './LegalDocumentDialog';
import { useAnswer } from './useAnswer';

function TermsOfServiceRow() {
  const sdk = useSdk();
  return (
    <SettingRow
      setting="vorn.shell/terms"
      title="Terms of service"
      description="The terms that govern your use of Vorn."
    >
      <Button variant="outline" size="sm" onClick={() => void openLink(sdk, TERMS_URL)}>
        View
        <ExternalLink data-icon="inline-end" />
      </Button>
    </SettingRow>
  );
}

function ChromiumNoticesRow() {
  const legal = useDomainObject(legalObject);
  // Only the path is used: while the call is pending, after an error and on `null`, the row gets
  // `undefined` and its button stays disabled.
  const { value: path } = useAnswer(legal, ({ methods }) => methods.locate({ document: 'chromium-notices' }));
  return (
    <FileRow
      title="Chromium"
      description="Notices for Chromium, which Vorn Zudovuz is built on."
      path={path ?? undefined}
      failure="Could not show Chromium's notices"
    />
  );
}

/** The terms, and whose work is in the program. */
export function LegalSettingsBlock() {
  // The whole group depends on the legal object, even the terms row, which does not use it itself.
  const isProvided = useDomainObject(legalObject) !== undefined;
  // `undefined` means that no dialog is open.
  const [shown, setShown] = useState<LegalDocumentView>();
  if (!isProvided) return null;
  return (
    <>
      <AboutGroup title="Legal">
        <TermsOfServiceRow />
        {legalDocumentViews.map((view) => (
          <SettingRow key={view.document} title={view.title} description={view.description}>
            <Button variant="outline" size="sm" onClick={() => setShown(view)}>
              View
            </Button>
          </SettingRow>
        ))}
        <ChromiumNoticesRow />
      </AboutGroup>
      <LegalDocumentDialog view={shown} close={() => setShown(undefined)} />
    </>
  );
}
