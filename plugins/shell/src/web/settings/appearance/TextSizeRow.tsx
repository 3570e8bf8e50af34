import { Button, SettingRow, Slider } from '@vorn/ui';
import { defaultTextSizes, type TextSizes, textSizeRange } from '@vorn/ui/themes';
import { RotateCcw } from 'lucide-react';
import type { ReactNode } from 'react';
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
      <Button
        variant="ghost"
        size="icon-xs"
        aria-label={`Reset ${title.toLowerCase()}`}
        onClick={() => appearance.setTextSize(which, standard)}
        // Keeps its place, so that nothing moves under the pointer.
        className={`-mr-1.25 text-muted-foreground hover:text-foreground ${size === standard ? 'invisible' : ''}`}
      >
        <RotateCcw />
      </Button>
    </SettingRow>
  );
}
