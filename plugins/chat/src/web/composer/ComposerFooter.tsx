import { ComposerActionSlot } from './ComposerActionSlot';

/** Below the composer: where the chat works. */
export const ComposerFooter = () => (
  <div
    data-qa-id="vorn-composer-footer"
    className="flex h-6 items-center gap-3 px-3.5 text-xs text-muted-foreground has-[[data-slot=composer-footer-actions]:empty]:hidden"
  >
    <ComposerActionSlot slot="footer" />
  </div>
);
