import { IDENTITY_COLORS, normalizeIdentityColor } from '@vorn/plugin-work-sessions/contracts';
import { ColorSwatch, focusRing, focusWithinRing, mergeClasses } from '@vorn/ui';
import { useState } from 'react';

const NAMES = ['Blue', 'Green', 'Red', 'Purple', 'Cyan', 'Amber'];

interface IdentityColorPickerProps {
  value: string;
  onChange: (color: string) => void;
  disabled?: boolean;
}

const choiceClass = 'grid size-7 place-items-center rounded-full border border-transparent';
const chosenClass = 'border-foreground/60';

/** The colour by which a workspace is known everywhere. */
export function IdentityColorPicker({ value, onChange, disabled }: IdentityColorPickerProps) {
  const current = normalizeIdentityColor(value);
  const isPreset = current !== null && (IDENTITY_COLORS as readonly string[]).includes(current);
  // An own colour stays at hand while another one is tried.
  const [custom, setCustom] = useState<string>();
  if (current !== null && !isPreset && custom !== current) setCustom(current);
  const choose = (color: string) => {
    const normalized = normalizeIdentityColor(color);
    if (normalized) onChange(normalized);
  };
  return (
    <div role="radiogroup" aria-label="Identity color" className="flex gap-1">
      {IDENTITY_COLORS.map((color, index) => (
        <button
          key={color}
          type="button"
          role="radio"
          aria-checked={current === color}
          aria-label={NAMES[index]}
          disabled={disabled}
          onClick={() => choose(color)}
          className={mergeClasses(choiceClass, focusRing, current === color && chosenClass)}
        >
          <ColorSwatch color={color} />
        </button>
      ))}
      <label
        className={mergeClasses(choiceClass, focusWithinRing, 'relative', !isPreset && current !== null && chosenClass)}
      >
        <ColorSwatch color={custom} dashed={custom === undefined} />
        <input
          type="color"
          aria-label="Custom color"
          value={custom ?? '#808080'}
          disabled={disabled}
          onChange={(event) => choose(event.target.value)}
          className="absolute inset-0 cursor-pointer opacity-0"
        />
      </label>
    </div>
  );
}
