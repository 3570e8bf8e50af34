/*
 * Shows a legal document in a dialog, fetched when its text is mounted. The caller owns the
 * choice: `view` both opens the dialog and selects the document, and `close` has to clear it. The
 * list of views is constant, and the types of title and document name derive from it.
 */
import { messageOf } from '@vorn/kernel';
import { useDomainObject } from '@vorn/kernel/react';
import { legalObject } from '@vorn/plugin-shell/contracts';
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle, SkeletonText } from '@vorn/ui';
import { useAnswer } from './useAnswer';

/** The documents that are read within the program. */
export const legalDocumentViews = [
  {
    document: 'third-party-notices',
    title: 'Third-party notices',
    description: 'The third-party software Vorn Zudovuz includes, with its license terms.',
  },
] as const;

/**
 * Follows the list above: an entry added there widens this type by itself.
 */
export type LegalDocumentView = (typeof legalDocumentViews)[number];

function LegalDocumentText({ document }: Pick<LegalDocumentView, 'document'>) {
  const legal = useDomainObject(legalObject);
  const { value: text, error } = useAnswer(legal, ({ methods }) => methods.read({ document }));
  // The three checks tell apart a failed read, a pending one (`undefined`) and a document that
  // does not exist in this build (`null`). Merging the last two would leave a skeleton standing
  // for good.
  if (error) {
    return <p>Could not read this document: {messageOf(error, 'An unexpected error occurred.')}</p>;
  }
  if (text === undefined) return <SkeletonText className="w-72 max-w-full animate-late" />;
  if (text === null) {
    return <p>This document is written when the app is packaged, and is included in packaged builds.</p>;
  }
  // `tabIndex` lets the keyboard reach the long text and scroll it.
  return (
    <pre tabIndex={0} className="min-h-0 overflow-y-auto font-mono text-xs wrap-anywhere whitespace-pre-wrap">
      {text}
    </pre>
  );
}

interface LegalDocumentDialogProps {
  view: LegalDocumentView | undefined;
  close: () => void;
}

export const LegalDocumentDialog = ({ view, close }: LegalDocumentDialogProps) => (
  <Dialog open={view !== undefined} onOpenChange={(isOpen) => !isOpen && close()}>
    {view && (
      <DialogContent className="flex max-h-[min(48rem,100dvh-4rem)] flex-col sm:max-w-2xl">
        <DialogHeader className="pr-8">
          <DialogTitle>{view.title}</DialogTitle>
          <DialogDescription>{view.description}</DialogDescription>
        </DialogHeader>
        <LegalDocumentText key={view.document} document={view.document} />
      </DialogContent>
    )}
  </Dialog>
);
