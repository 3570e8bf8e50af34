import { Kbd } from '@vorn/ui';

/** The keys that lead somewhere, shown while their modifiers are held. */
export const ShortcutHint = ({ label }: { label: string }) => (
  <Kbd data-slot="shortcut-hint" aria-hidden className="flex-none in-data-shortcut-hints-hidden:hidden">
    {label}
  </Kbd>
);
