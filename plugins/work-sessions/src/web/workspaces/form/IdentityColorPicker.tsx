/*
 * Offers fixed swatches and one colour of the person's own as a workspace's identity colour.
 * Values are normalized on the way in and out, so `onChange` hears nothing of a colour that can't
 * be normalized.
 */
import { IDENTITY_COLORS, normalizeIdentityColor } from '@vorn/plugin-work-sessions/contracts';
import { AccentColorPicker } from '@vorn/ui';
import { useState } from 'react';

const NAMES = ['Blue', 'Green', 'Red', 'Purple', 'Cyan', 'Amber'];
/**
 * Names and colours are matched by position, so their order must agree. A colour without a name is
 * labelled with its own value.
 */
const swatches = IDENTITY_COLORS.map((color, index) => ({ value: color, label: NAMES[index] ?? color, color }));

interface IdentityColorPickerProps {
  value: string;
  onChange: (color: string) => void;
  disabled?: boolean | undefined;
}

/** The colour by which a workspace is known everywhere. */
export function IdentityColorPicker({ value, onChange, disabled }: IdentityColorPickerProps) {
  const current = normalizeIdentityColor(value);
  // An own colour stays at hand while another one is tried.
  const [custom, setCustom] = useState<string>();
  const isOwn = current !== null && !swatches.some((swatch) => swatch.value === current);
  // Set while rendering, so React renders again at once. The comparison ends this on the next
  // pass.
  if (isOwn && custom !== current) setCustom(current);
  return (
    <AccentColorPicker
      aria-label="Identity color"
      swatches={swatches}
      value={current}
      custom={{ color: custom }}
      disabled={disabled}
      onValueChange={(chosen) => {
        const color = normalizeIdentityColor(chosen);
        if (color) onChange(color);
      }}
    />
  );
}
