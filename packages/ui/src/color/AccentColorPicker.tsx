/*
 * Shows a row of swatches of which one can be chosen, and optionally one more that opens the
 * system's colour picker. The owner holds the choice: value marks the pressed item, and
 * onValueChange reports a new one. An own colour comes from a hidden colour input, which the last
 * swatch opens and whose changes go through the same callback.
 */
import { type ComponentProps, useRef } from 'react';
import { ColorSwatch } from '../display/ColorSwatch';
import { ToggleGroup, ToggleGroupItem } from '../forms/ToggleGroup';
import { Tooltip, TooltipContent, TooltipTrigger } from '../popups/Tooltip';
import { mergeClasses } from '../styling/mergeClasses';

export interface AccentSwatch {
  value: string;
  /**
   * Shown as the text of a swatch without a colour; otherwise it is the accessible name and the
   * tooltip.
   */
  label: string;
  /** Without a colour the label itself is shown. */
  color?: string | undefined;
}

export interface CustomColor {
  /**
   * While undefined, the swatch is dashed and pressing it reports nothing, only opens the picker.
   */
  color?: string | undefined;
  label?: string;
  /** Where the system's picker starts while there is no colour. */
  defaultColor?: string;
}

/**
 * The left-out props are those this component sets itself: the toggle group deals in arrays of
 * values, the owner here in a single one.
 */
interface AccentColorPickerProps extends Omit<
  ComponentProps<typeof ToggleGroup<string>>,
  'value' | 'defaultValue' | 'onValueChange' | 'multiple' | 'children'
> {
  swatches: readonly AccentSwatch[];
  /**
   * Has to equal a swatch's value or custom.color to the letter, or nothing is pressed. Own
   * colours are reported in upper case, so '#ff8800' would not match a stored '#FF8800'.
   */
  value?: string | null | undefined;
  /** Receives a swatch's value, or an own colour as `#RRGGBB`. */
  onValueChange: (value: string) => void;
  /** Adds a swatch for a colour of the person's own. */
  custom?: CustomColor | undefined;
}

/**
 * The item's value while there is no own colour. It must differ from the swatches' values, as it
 * is never reported.
 */
const NO_COLOR = 'custom:unset';
const swatchClass = 'size-7 min-w-0 rounded-sm p-0';

/** One colour out of a few. A choice can be changed, not taken back. */
export function AccentColorPicker({
  swatches,
  value,
  onValueChange,
  custom,
  disabled,
  className,
  ...props
}: AccentColorPickerProps) {
  const input = useRef<HTMLInputElement>(null);
  const label = custom?.label ?? 'Custom color';
  return (
    <ToggleGroup
      spacing={1}
      {...props}
      disabled={disabled}
      value={value ? [value] : []}
      onValueChange={([chosen]) => {
        // Pressing the chosen item again empties the list, so chosen is undefined and the choice
        // stays. With an own colour set, pressing its swatch reports that colour at once, and the
        // picker opens as well.
        if (chosen !== undefined && chosen !== NO_COLOR) onValueChange(chosen);
      }}
      className={mergeClasses('flex-wrap', className)}
    >
      {swatches.map((swatch) =>
        swatch.color === undefined ? (
          <ToggleGroupItem key={swatch.value} value={swatch.value} size="sm" className="px-2.25 text-sm font-normal">
            {swatch.label}
          </ToggleGroupItem>
        ) : (
          <Tooltip key={swatch.value}>
            <TooltipTrigger
              render={<ToggleGroupItem value={swatch.value} aria-label={swatch.label} className={swatchClass} />}
            >
              <ColorSwatch color={swatch.color} />
            </TooltipTrigger>
            <TooltipContent>{swatch.label}</TooltipContent>
          </Tooltip>
        ),
      )}
      {custom && (
        <span className="relative flex">
          <Tooltip>
            <TooltipTrigger
              render={
                <ToggleGroupItem
                  value={custom.color ?? NO_COLOR}
                  aria-label={custom.color ? `${label} ${custom.color}` : label}
                  className={swatchClass}
                />
              }
              onClick={() => input.current?.showPicker()}
            >
              <ColorSwatch color={custom.color} dashed={custom.color === undefined} />
            </TooltipTrigger>
            <TooltipContent>{label}</TooltipContent>
          </Tooltip>
          <input
            ref={input}
            type="color"
            tabIndex={-1}
            aria-hidden
            disabled={disabled}
            value={custom.color ?? custom.defaultColor ?? '#000000'}
            onChange={(event) => onValueChange(event.target.value.toUpperCase())}
            // The system's picker opens beside it.
            className="pointer-events-none absolute inset-0 size-full opacity-0"
          />
        </span>
      )}
    </ToggleGroup>
  );
}
