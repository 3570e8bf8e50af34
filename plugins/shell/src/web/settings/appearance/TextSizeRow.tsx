/*
 * Draws one settings row for a text size: a slider, the size in pixels and a button back to the
 * default. It keeps no state of its own. The size comes from the appearance passed in, and both
 * the slider and the reset button go through its setTextSize, with `which` naming the size to
 * change.
 */
import { SettingRow, Slider } from '@vorn/ui';
import { defaultTextSizes, type TextSizes, textSizeRange } from '@vorn/ui/themes';
import type { ReactNode } from 'react';
import { ResetButton } from '../ResetButton';
import type { Appearance } from './useAppearance';

interface TextSizeRowProps {
  appearance: Appearance;
  which: keyof TextSizes;
  setting: string;
  title: string;
  description: string;
  preview?: ReactNode;
}

/** Each step is saved as it happens, so that the text shows at once how it will be. */
export function TextSizeRow({ appearance, which, setting, title, description, preview }: TextSizeRowProps) {
  const size = appearance.textSizes[which];
  // Resetting saves this number like any other size rather than clearing the setting, so the
  // button is needed only while the two differ.
  const standard = defaultTextSizes[which];
  return (
    <SettingRow setting={setting} title={title} description={description} below={preview}>
      <Slider
        aria-label={title}
        {...textSizeRange}
        value={size}
        onValueChange={(next: number) => appearance.setTextSize(which, next)}
        className="w-45 max-sm:w-28"
      />
      <span className="w-9 text-right text-muted-foreground tabular-nums">{size}px</span>
      <ResetButton
        label={`Reset ${title.toLowerCase()}`}
        isNeeded={size !== standard}
        onReset={() => appearance.setTextSize(which, standard)}
        className="-mr-1.25"
      />
    </SettingRow>
  );
}
