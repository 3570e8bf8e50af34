import { useCallback, useState } from 'react';

export interface DialogFrame {
  open: boolean;
  onClose: () => void;
  /** Called once the dialog has faded away. */
  onClosed: () => void;
}

/** What a dialog is about. It stays until the dialog is out of sight, so that its words don't vanish before it. */
export function useDialog<Subject>() {
  const [subject, setSubject] = useState<Subject>();
  const [open, setOpen] = useState(false);
  const frame: DialogFrame = { open, onClose: () => setOpen(false), onClosed: () => setSubject(undefined) };
  const show = useCallback((next: Subject) => {
    setSubject(() => next);
    setOpen(true);
  }, []);
  return { subject, frame, show };
}

/** For the root of a dialog. */
export const dialogRoot = ({ open, onClose, onClosed }: DialogFrame) => ({
  open,
  onOpenChange: (isOpen: boolean) => isOpen || onClose(),
  onOpenChangeComplete: (isOpen: boolean) => isOpen || onClosed(),
});
