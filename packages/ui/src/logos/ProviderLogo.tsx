/*
 * Turns a provider's id or name into a square logo. ProviderLogo normalises the name to an icon
 * id, tries the drawings made in code first, then the image addresses in `providerIcons`, and then
 * falls back to the caller's `fallback` or to initials. A drawing becomes a child of the span,
 * while an image is painted by the span's own style and leaves the span empty.
 */
import { MonitorSmartphone } from 'lucide-react';
import type { CSSProperties, ReactNode } from 'react';
import { FernholdLogo } from './FernholdLogo';
import { mergeClasses } from '../styling/mergeClasses';
import { providerIcons } from './providerIcons';
import { providerIconId, providerInitials } from './providerNames';
import { VornLogoMark } from './VornLogoMark';

interface ProviderLogoProps {
  /** A provider's id or name. */
  provider: string;
  /**
   * `mono` takes the colour of the text around it. `color` is a wish: a logo that has no coloured
   * form is drawn as `mono`.
   */
  variant?: 'mono' | 'color' | undefined;
  /** Width and height in pixels. */
  size?: number | undefined;
  /**
   * Merged after the logo's own classes. It does not reach a `fallback`, which is returned without
   * the span.
   */
  className?: string | undefined;
  /** Without a title the logo is decoration. */
  title?: string | undefined;
  /** Shown for a provider without a logo; without it, the initials of `fallbackLabel` or of the provider's id. */
  fallback?: ReactNode;
  /**
   * Used for the initials alone. It has no part in finding the logo, so a readable name can stand
   * here while `provider` holds an id.
   */
  fallbackLabel?: string | undefined;
}

const fernholdGreen = '#07ca4a';

/** The logos that are our own drawings. */
const drawnLogos: Readonly<Record<string, (variant: 'mono' | 'color') => ReactNode>> = {
  // The keys are ids as `providerIconId` returns them, so "vorn" arrives here as "vorncode". The
  // mark fills itself with the text colour, so both variants look the same.
  vorncode: () => <VornLogoMark className="size-full" />,
  fernhold: (variant) => (
    <FernholdLogo className="size-full" fill={variant === 'color' ? fernholdGreen : 'currentColor'} />
  ),
  // Reached by the id "local" and by its alias "vorn-desktop-model-server".
  local: () => <MonitorSmartphone className="size-full" />,
};

/**
 * Gives the CSS that paints a published logo on an empty element, or undefined when there is none
 * for this id, which makes ProviderLogo go on to the fallback or the initials. It expects an id
 * that `providerIconId` has already normalised.
 */
function imageStyle(provider: string, variant: 'mono' | 'color'): CSSProperties | undefined {
  // The own-property check matters because the id can be any text: "constructor" would otherwise
  // find a member that each object inherits, and pass for an icon.
  const icon = Object.hasOwn(providerIcons, provider) ? providerIcons[provider] : undefined;
  if (!icon) return undefined;
  // A coloured logo is shown as it is. The other case uses the file only as a stencil: the element
  // is filled with the text colour and the mask lets the logo's shape through. So "groq", which
  // has no coloured file, is masked even when `color` is asked for. The quotes inside `url()` are
  // needed, since an address may hold brackets, as the one for "nvidia" does.
  return variant === 'color' && icon.color
    ? { background: `url("${icon.color}") center / contain no-repeat` }
    : { backgroundColor: 'currentColor', mask: `url("${icon.mono}") center / contain no-repeat` };
}

/**
 * Chooses one of four results in a fixed order: drawing, published image, `fallback`, initials.
 * The first three of them leave `fallbackLabel` unused.
 */
export function ProviderLogo({
  provider,
  variant = 'mono',
  size = 20,
  className,
  title,
  fallback,
  fallbackLabel = provider,
}: ProviderLogoProps) {
  // All lookups below go by this id and not by `provider`, so " AMAZON-BEDROCK " and "bedrock" get
  // the same logo. It also ends up in `data-provider`.
  const id = providerIconId(provider);
  // Guarded like the lookup in `imageStyle`: an inherited member such as "constructor" would be
  // called here as if it drew a logo.
  const drawn = Object.hasOwn(drawnLogos, id) ? drawnLogos[id]?.(variant) : undefined;
  // A drawing wins over an image of the same id. Giving both would paint the image behind the
  // drawing.
  const image = drawn ? undefined : imageStyle(id, variant);
  const isMissing = !drawn && !image;
  // Returned bare, without the span, so `size`, `title` and `className` have no effect on it. Only
  // null and undefined count as no fallback; `false` or an empty string is returned and leaves the
  // place blank.
  if (isMissing && fallback != null) return fallback;
  // Initials are set at half the height of the box, so the default size of 20 gives 10 px and a
  // size of 15 gives 8. An empty `title` counts as none and hides the logo from assistive
  // technology.
  return (
    <span
      data-slot="provider-logo"
      data-provider={id}
      {...(title ? { role: 'img', 'aria-label': title } : { 'aria-hidden': true })}
      style={{ width: size, height: size, ...image, ...(isMissing && { fontSize: Math.round(size / 2) }) }}
      className={mergeClasses(
        'inline-flex shrink-0 items-center justify-center',
        isMissing && 'leading-none font-semibold whitespace-nowrap text-muted-foreground select-none',
        className,
      )}
    >
      {isMissing ? providerInitials(fallbackLabel) : drawn}
    </span>
  );
}
