/*
 * Draws a publisher's mark as a fixed square, with the provider's logo where `publisherIdentity`
 * yields a `mark` and initials where it does not.
 */
import { mergeClasses, type PartProps, ProviderLogo } from '@vorn/ui';
import { publisherIdentity, publisherInitials } from './rules/publisherIdentity';

interface PublisherIconProps extends PartProps<'span'> {
  publisher: string;
  size?: 'default' | 'lg';
}

/** The publisher's logo or initials. Its name always stands beside it. */
export function PublisherIcon({ publisher, size = 'default', className, ...props }: PublisherIconProps) {
  const { mark, isLowered } = publisherIdentity(publisher);
  // One number sizes both the box and the logo, so the row keeps its layout whether a logo or
  // initials are drawn: 16 for 'lg', otherwise 14.
  const pixels = size === 'lg' ? 16 : 14;
  return (
    <span
      aria-hidden
      {...props}
      style={{ width: pixels, height: pixels }}
      className={mergeClasses('inline-grid flex-none place-items-center', isLowered && 'translate-y-px', className)}
    >
      {mark ? (
        <ProviderLogo provider={mark} variant="color" size={pixels} />
      ) : (
        <span className="text-[0.5625rem] leading-none font-medium text-muted-foreground">
          {publisherInitials(publisher)}
        </span>
      )}
    </span>
  );
}
