import { mergeClasses } from '../styling/mergeClasses';
import { VornLogoMark } from './VornLogoMark';

/** The sign of the product where it stands large: under the pointer it turns yellow, and once around. */
export const AnimatedVornLogo = ({ className }: { className?: string }) => (
  <div
    aria-hidden
    data-qa-id="vorn-welcome-logo"
    className={mergeClasses(
      'group/logo text-muted-foreground/30 transition-[translate,color] duration-200 hover:text-[#ffdd00] active:-translate-y-1.5',
      className,
    )}
  >
    <VornLogoMark className="size-full transition-[rotate] duration-300 ease-in-out group-hover/logo:rotate-360" />
  </div>
);
