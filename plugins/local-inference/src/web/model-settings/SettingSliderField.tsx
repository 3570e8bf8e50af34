/*
 * Shows one numeric setting as a text input and a slider that edit the same local state. `value`
 * holds the number, or undefined for automatic, while `text` holds the raw typing until blur turns
 * it into a number. Typing goes through readNumber and dragging through valueAt; both end in
 * `show` for the display and in onCommit for the caller. The initial value only seeds that state,
 * so loading another one takes a fresh mount.
 */
import { mergeClasses, Slider, TipButton, Tooltip, TooltipContent, TooltipTrigger } from '@vorn/ui';
import { Info, RotateCcw } from 'lucide-react';
import { useId, useState } from 'react';
import type { LaunchRecipe } from '../../contracts';
import { type NumberField, normalizeNumber, readNumber } from './numberFields';

interface SettingSliderFieldProps {
  field: NumberField;
  /** What is stored. The field takes it over once. */
  initialValue: number | undefined;
  recipe: LaunchRecipe | undefined;
  /** Nothing means automatic. */
  onCommit: (value: number | undefined) => void;
}

/**
 * Undefined becomes an empty text, which lets the placeholder with the automatic label show
 * through.
 */
const textOf = (value: number | undefined) => value?.toString() ?? '';

/** A number by slider and by keyboard. What is automatic is muted, what the person has set is not. */
export function SettingSliderField({ field, initialValue, recipe, onCommit }: SettingSliderFieldProps) {
  const { label, description, min, max, step, isWhole, scale, inputLabel, valueText = String } = field;
  const id = useId();
  const [value, setValue] = useState(initialValue);
  const [text, setText] = useState(textOf(initialValue));
  const automatic = field.automatic(recipe);
  const isSet = value !== undefined;

  // Sets number and text together so that input and slider agree. It does not tell the caller, so
  // a drag can run it at each movement without committing.
  const show = (next: number | undefined) => {
    setValue(next);
    setText(textOf(next));
  };
  const commitText = () => {
    // For a field with maximum 2 and step 0.1, "1.96" reads as 2, "2.04" as null and a blank text
    // as undefined, which means back to automatic.
    const typed = readNumber(field, text);
    // What means nothing goes back to what was there.
    if (typed === null) return setText(textOf(value));
    // Comes before the comparison so that the text is tidied even when the number stays: with 2
    // set, typing "1.96" shows "2" again and commits nothing.
    show(typed);
    // `value` is still the one from this render, since setting state does not change the constant.
    // Leaving the input untouched therefore commits nothing.
    if (typed !== value) onCommit(typed);
  };
  // Turns a slider position into a storable number. On a doubling scale position 12 gives 4096;
  // without a scale, a float such as 0.30000000000000004 becomes 0.3 at step 0.1.
  const valueAt = (position: number) => normalizeNumber(field, scale ? scale.toValue(position) : position);
  // Keeps a stored 0, which is a real setting, and falls back only on undefined.
  const shown = value ?? automatic.value;
  const input = (
    <input
      id={id}
      type="number"
      inputMode={isWhole ? 'numeric' : 'decimal'}
      {...{ min, max, step }}
      placeholder={automatic.label}
      title={isSet ? undefined : `Automatic: ${automatic.label}`}
      aria-label={isSet ? inputLabel : `${inputLabel}, automatic: ${automatic.label}`}
      value={text}
      onChange={({ target }) => setText(target.value)}
      onKeyDown={({ key, currentTarget }) => {
        // Enter only leaves the input, so onBlur stays the one way into commitText.
        if (key === 'Enter') currentTarget.blur();
      }}
      onBlur={commitText}
      className={mergeClasses(
        '-mr-1.5 field-sizing-content [&::-webkit-inner-spin-button]:appearance-none h-control-xs max-w-32 min-w-8 rounded-sm border border-transparent bg-transparent px-1.5 text-right tabular-nums outline-hidden',
        'placeholder:text-muted-foreground hover:border-input focus-visible:border-ring focus-visible:ring-3 focus-visible:ring-ring/34',
      )}
    />
  );
  return (
    <div className="grid gap-1">
      <div className="flex items-center justify-between gap-2">
        <span className="flex items-center gap-0.5">
          <label htmlFor={id}>{label}</label>
          <Tooltip>
            <TooltipTrigger
              render={
                <button
                  type="button"
                  aria-label={`About ${label}`}
                  className="grid size-control-xs place-items-center rounded-sm text-muted-foreground outline-hidden focus-visible:ring-3 focus-visible:ring-ring/34"
                />
              }
            >
              <Info />
            </TooltipTrigger>
            <TooltipContent>{description}</TooltipContent>
          </Tooltip>
        </span>
        <span className="flex items-center gap-0.5">
          {isSet && (
            <TipButton
              aria-label={`Reset ${label} to automatic`}
              tip="Use automatic value"
              onClick={() => {
                // Once the value is undefined, this button disappears and the thumb returns to the
                // automatic position.
                show(undefined);
                onCommit(undefined);
              }}
            >
              <RotateCcw />
            </TipButton>
          )}
          {input}
        </span>
      </div>
      <Slider
        aria-label={label}
        min={scale?.min ?? min}
        max={scale?.max ?? max}
        step={scale?.step ?? step}
        value={scale ? scale.toPosition(shown) : shown}
        onValueChange={(position) => show(valueAt(position))}
        onValueCommitted={(position) => {
          // Both calls work from the position handed in, as the state from the last movement may
          // not have been rendered yet.
          show(valueAt(position));
          onCommit(valueAt(position));
        }}
        valueText={isSet ? valueText(value) : automatic.label}
      />
    </div>
  );
}
