/*
 * Draws the "Aa" button and the popover behind it, where reading settings are changed. The
 * controls keep no copy of a value: they show what useReadingPreferences gives and call update
 * with a patch of the one field they change, such as { font } or { textSizeStep }. The row of
 * presets appears when presets are kept. While that row asks whether a preset may go, it holds the
 * popover open through isAsking.
 */
import { Radio } from '@base-ui/react/radio';
import { type ReactNode, useRef, useState } from 'react';
import { Button } from '../../button/Button';
import { RadioGroup } from '../../forms/RadioGroup';
import { Switch } from '../../forms/Switch';
import { Popover, PopoverContent, PopoverTrigger } from '../../popups/Popover';
import { mergeClasses } from '../../styling/mergeClasses';
import {
  COLUMN_WIDTH_LABELS,
  COLUMN_WIDTH_STEPS,
  effectiveReadingBackground,
  LINE_SPACING_LABELS,
  LINE_SPACING_STEPS,
  READING_FONTS,
  type ReadingBackground,
  type ReadingSettings,
  TEXT_SIZE_STEP_RANGE,
} from '../../themes';
import { useFocusLayer, useFocusPortalContainer } from '../readingContext';
import { readingBackgrounds, readingFontFamily, readingFontSize } from './readingTheme';
import type { ReadingService } from '../service';
import { useReadingPreferences } from './useReadingPreferences';
import { ColumnWidthIcon, LineSpacingIcon } from './icons';
import { ReadingPresetsRow } from './ReadingPresetsRow';
import { ReadingSegments } from './ReadingSegments';

interface ReadingSettingsPopoverProps {
  reading: ReadingService;
  /** Begins all test ids. */
  qaId?: string;
}

/** "Aa": how the person likes to read, with the named sets of it. */
export function ReadingSettingsPopover({ reading, qaId = 'reading' }: ReadingSettingsPopoverProps) {
  const { settings, appMode, presets, update } = useReadingPreferences(reading);
  const container = useFocusPortalContainer();
  const [isOpen, setOpen] = useState(false);
  /** While somebody is asked whether a preset may go, the settings stay. */
  const isAsking = useRef(false);
  // Follows isOpen, so a close that is refused below leaves this unchanged too.
  useFocusLayer(isOpen);
  return (
    <Popover
      open={isOpen}
      onOpenChange={(next) => {
        // The question is rendered by ReadingPresetsRow inside this popover, so closing here would
        // take the question away before it is answered. A ref suits this: the handler reads the
        // newest value at once, and setting it draws nothing anew.
        if (!next && isAsking.current) return;
        setOpen(next);
        // Counts openings and not closings.
        if (next) reading.reports.settingsOpened();
      }}
    >
      <PopoverTrigger
        render={
          <Button
            variant="ghost"
            size="icon"
            aria-label="Reading settings"
            data-qa-id={`${qaId}-trigger`}
            className="rounded-full text-[15px] font-normal text-muted-foreground hover:text-foreground aria-expanded:text-foreground"
          >
            <span aria-hidden>Aa</span>
          </Button>
        }
      />
      <PopoverContent
        aria-label="Reading settings"
        data-qa-id={`${qaId}-popover`}
        align="end"
        {...(container && { container })}
        className="w-76 gap-1 p-3"
      >
        {presets && <ReadingPresetsRow {...{ reading, qaId }} onAsk={(next) => void (isAsking.current = next)} />}
        <Backgrounds
          value={effectiveReadingBackground(settings, appMode)}
          font={settings.font}
          qaId={qaId}
          onChange={(background) => update({ background })}
        />
        <SettingsRow label="Dim other paragraphs">
          <Switch
            aria-label="Dim other paragraphs"
            data-qa-id={`${qaId}-dimming-switch`}
            checked={settings.dimOtherParagraphs}
            onCheckedChange={(dimOtherParagraphs) => update({ dimOtherParagraphs })}
          />
        </SettingsRow>
        <SettingsRow label="Font">
          <ReadingSegments
            label="Font"
            value={settings.font}
            segments={READING_FONTS.map((font) => ({
              value: font,
              label: fontLabels[font],
              content: <span style={{ fontFamily: readingFontFamily(font) }}>{fontLabels[font]}</span>,
              qaId: `${qaId}-font-${font}`,
            }))}
            onChange={(font) => update({ font })}
          />
        </SettingsRow>
        <SettingsRow label="Text size">
          <TextSize settings={settings} qaId={qaId} onChange={(textSizeStep) => update({ textSizeStep })} />
        </SettingsRow>
        <SettingsRow label="Line height">
          <ReadingSegments
            label="Line height"
            value={settings.lineSpacing}
            segments={LINE_SPACING_STEPS.map((step) => ({
              value: step,
              label: LINE_SPACING_LABELS[step],
              content: <LineSpacingIcon step={step} />,
              qaId: `${qaId}-spacing-${step}`,
            }))}
            onChange={(lineSpacing) => update({ lineSpacing })}
          />
        </SettingsRow>
        <SettingsRow label="Column width">
          <ReadingSegments
            label="Column width"
            value={settings.columnWidth}
            segments={COLUMN_WIDTH_STEPS.map((step) => ({
              value: step,
              label: COLUMN_WIDTH_LABELS[step],
              content: <ColumnWidthIcon step={step} />,
              qaId: `${qaId}-width-${step}`,
            }))}
            onChange={(columnWidth) => update({ columnWidth })}
          />
        </SettingsRow>
      </PopoverContent>
    </Popover>
  );
}

/**
 * Needs an entry for each value in READING_FONTS, as both the visible text and the accessible name
 * of the segments come from here.
 */
const fontLabels = { sans: 'Sans', serif: 'Serif' } as const;

/**
 * The label is hidden from assistive technology because the control beside it carries its own
 * aria-label. A new row needs such a label on its control, or the control has no name.
 */
const SettingsRow = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className="flex min-h-8 items-center justify-between gap-3">
    <span aria-hidden>{label}</span>
    {children}
  </div>
);

/**
 * The font is there for the samples, which show "Aa" in the font now chosen.
 */
interface BackgroundsProps extends Pick<ReadingSettings, 'font'> {
  /**
   * The background in effect, worked out from the settings and the app's mode, which need not be
   * what the settings literally hold.
   */
  value: ReadingBackground;
  qaId: string;
  onChange: (value: ReadingBackground) => void;
}

/**
 * The radio around the swatch receives focus and the checked state, not the swatch itself. The
 * rings are therefore bound to the group named swatch, and that name has to match the class on
 * Radio.Root.
 */
const swatchClass = mergeClasses(
  'grid h-11 w-full place-items-center rounded-md text-[16px] inset-ring inset-ring-border outline-hidden',
  'group-focus-visible/swatch:ring-3 group-focus-visible/swatch:ring-ring/34 group-data-checked/swatch:inset-ring-2 group-data-checked/swatch:inset-ring-foreground',
);

/**
 * Three swatches to a line, further ones wrap. The sample and the visible label are both hidden
 * from assistive technology, since the radio has the label as its name.
 */
const Backgrounds = ({ value, font, qaId, onChange }: BackgroundsProps) => (
  <RadioGroup<ReadingBackground>
    aria-label="Background"
    value={value}
    onValueChange={onChange}
    className="grid grid-cols-3 py-1"
  >
    {readingBackgrounds.map(({ value: own, label, preview }) => (
      <Radio.Root
        key={own}
        value={own}
        aria-label={label}
        data-qa-id={`${qaId}-background-${own}`}
        className="group/swatch grid justify-items-center gap-1 text-xs text-muted-foreground outline-hidden data-checked:text-foreground"
      >
        <span aria-hidden className={swatchClass} style={{ ...preview, fontFamily: readingFontFamily(font) }}>
          Aa
        </span>
        <span aria-hidden>{label}</span>
      </Radio.Root>
    ))}
  </RadioGroup>
);

interface TextSizeProps {
  settings: ReadingSettings;
  qaId: string;
  /**
   * Gets the new step itself, not the difference from the old one.
   */
  onChange: (step: number) => void;
}

/**
 * Moves the text size one step at a time. The setting holds a step, while the number between the
 * buttons is the size in pixels that readingFontSize makes of the settings.
 */
function TextSize({ settings, qaId, onChange }: TextSizeProps) {
  const { textSizeStep: step } = settings;
  const { min, max } = TEXT_SIZE_STEP_RANGE;
  // The step to go to decides whether the button works. If max were 3, at step 3 "Increase" would
  // lead to 4 and be disabled, while "Decrease" would lead to 2 and stay enabled. A disabled
  // button remains focusable, so someone using the keyboard keeps their place on reaching the end
  // of the range.
  const button = (name: 'Decrease' | 'Increase', next: number, letterClass: string) => (
    <Button
      variant="ghost"
      size="icon-sm"
      aria-label={`${name} text size`}
      data-qa-id={`${qaId}-size-${name.toLowerCase()}`}
      disabled={next < min || next > max}
      focusableWhenDisabled
      onClick={() => onChange(next)}
    >
      <span aria-hidden className={letterClass}>
        A
      </span>
    </Button>
  );
  return (
    <span className="-mr-1 flex items-center gap-0.5 tabular-nums">
      {button('Decrease', step - 1, 'text-[12px]')}
      <span data-qa-id={`${qaId}-size`} className="w-9 text-center">
        {readingFontSize(settings)}px
      </span>
      {button('Increase', step + 1, 'text-[16px]')}
    </span>
  );
}
