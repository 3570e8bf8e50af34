/*
 * Describes the numeric model settings as data and turns typed text and raw numbers into values
 * that fit them. Each entry carries its range, wording and automatic value, so one component can
 * draw them all. The sampling helper fills in what the sampling settings share, and powersOfTwo
 * gives the token counts a slider that doubles. Typed text enters through readNumber, which checks
 * it and then hands it to normalizeNumber.
 */
import { defaultSamplingValues, type LaunchRecipe, type ModelSettings } from '../../contracts';
import { formatTokenCount } from '../formats';

/**
 * A key added to ModelSettings counts as a number setting unless it is excluded here.
 */
export type NumberSetting = Exclude<keyof ModelSettings, 'includeVornContext' | 'llamaFlags'>;

/** How a slider shows a setting, where its positions are not the values themselves. */
interface SliderScale {
  min: number;
  max: number;
  step: number;
  /**
   * The two functions must undo each other, or the thumb would jump after a drag.
   */
  toValue: (position: number) => number;
  toPosition: (value: number) => number;
}

export interface NumberField {
  setting: NumberSetting;
  label: string;
  description: string;
  min: number;
  max: number;
  step: number;
  /**
   * Makes readNumber refuse fractions and normalizeNumber leave the value as it is.
   */
  isWhole?: true;
  scale?: SliderScale;
  inputLabel: string;
  /** What applies while nothing is set. */
  automatic: (recipe: LaunchRecipe | undefined) => { value: number; label: string };
  /** As it is spoken. */
  valueText?: (value: number) => string;
}

/** Each step doubles the value. */
const powersOfTwo = (min: number, max: number): SliderScale => ({
  min,
  max,
  step: 1,
  // Position 12 gives 4096. Rounding keeps the result whole for positions between the steps too:
  // 8.5 gives 362.
  toValue: (position) => Math.round(2 ** position),
  // A typed 5000 puts the thumb at about 12.29. Zero would give minus infinity, so a field with
  // this scale needs a minimum above 0.
  toPosition: (value) => Math.log2(value),
});

/**
 * Only places the thumb when no number is known; the label beside it tells what really applies.
 */
const UNKNOWN_TOKENS = 4096;
/**
 * Equals the value at position 20, the upper end of both token scales, so slider and keyboard
 * share one limit.
 */
const MOST_TOKENS = 2 ** 20;

type SamplingSetting = keyof typeof defaultSamplingValues;
type Sampling = Pick<NumberField, 'label' | 'description' | 'max' | 'step' | 'isWhole'>;

/**
 * Builds a field with minimum 0. The given parts are spread last, so they would win over the
 * shared ones.
 */
const sampling = (setting: SamplingSetting, field: Sampling): NumberField => ({
  setting,
  min: 0,
  inputLabel: `${field.label} value`,
  automatic(recipe) {
    // The recipe goes before the general default, and a 0 in the recipe counts as a value.
    const value = recipe?.sampling?.[setting] ?? defaultSamplingValues[setting];
    return { value, label: String(value) };
  },
  ...field,
});

export const generalFields: readonly NumberField[] = [
  {
    setting: 'contextLength',
    label: 'Context length',
    description: 'Larger contexts use more memory and may reduce generation speed.',
    min: 256,
    max: MOST_TOKENS,
    step: 256,
    isWhole: true,
    scale: powersOfTwo(8, 20),
    inputLabel: 'Context length in tokens',
    automatic(recipe) {
      // The empty object lets the destructuring work without a recipe. With no length known, the
      // thumb stands at 4096 while the label reads "Model default".
      const { contextLength } = recipe ?? {};
      return { value: contextLength ?? UNKNOWN_TOKENS, label: contextLength?.toString() ?? 'Model default' };
    },
    valueText: formatTokenCount,
  },
  sampling('temperature', {
    label: 'Temperature',
    description: 'Lower values are more predictable; higher values produce more varied responses.',
    max: 2,
    step: 0.1,
  }),
  {
    setting: 'maxResponseTokens',
    label: 'Max tokens',
    description: 'Limits the number of tokens generated in each response.',
    min: 1,
    max: MOST_TOKENS,
    step: 1,
    isWhole: true,
    scale: powersOfTwo(0, 20),
    inputLabel: 'Max tokens value',
    // Does not depend on the recipe: the thumb rests at position 12 of 20 and the label says there
    // is no limit.
    automatic: () => ({ value: UNKNOWN_TOKENS, label: 'Unlimited' }),
    valueText: formatTokenCount,
  },
];

export const samplingFields: readonly NumberField[] = [
  sampling('topP', {
    label: 'Top P',
    description: 'Limits sampling to tokens within this cumulative probability.',
    max: 1,
    step: 0.01,
  }),
  sampling('topK', {
    label: 'Top K',
    description: 'Limits sampling to the most likely tokens; 0 disables the limit.',
    max: 100,
    step: 1,
    isWhole: true,
  }),
  sampling('minP', {
    label: 'Min P',
    description: 'Filters tokens below this probability relative to the most likely token.',
    max: 1,
    step: 0.01,
  }),
  sampling('repeatPenalty', {
    label: 'Repetition penalty',
    description: 'Higher values discourage repeated token sequences; 1.0 disables the penalty.',
    max: 2,
    step: 0.1,
  }),
  sampling('presencePenalty', {
    label: 'Presence penalty',
    description: 'Higher values favor tokens that have not appeared yet; 0 disables the penalty.',
    max: 2,
    step: 0.1,
  }),
];

/** The number with as many decimals as the field's step. */
export function normalizeNumber({ step, isWhole }: Pick<NumberField, 'step' | 'isWhole'>, value: number): number {
  // Step 0.01 gives 2 decimals, 0.1 gives 1 and a whole step gives 0. Only the decimals follow the
  // step, not its multiples, so a context length of 5000 stays 5000 despite step 256.
  const decimals = String(step).split('.')[1]?.length ?? 0;
  return isWhole ? value : Number(value.toFixed(decimals));
}

/** What a text means for a field: a number, nothing where it is empty, or null where it means nothing. */
export function readNumber(field: Pick<NumberField, 'min' | 'max' | 'step' | 'isWhole'>, text: string) {
  // Has to come first, because Number('') is 0 and would pass as a real value wherever the minimum
  // is 0.
  if (text.trim() === '') return undefined;
  const value = Number(text);
  // The range is checked before rounding, so 2.04 is refused at a maximum of 2 although it would
  // round to 2. Text that is no number becomes NaN, which fails both comparisons.
  const isValid = value >= field.min && value <= field.max && (!field.isWhole || Number.isInteger(value));
  return isValid ? normalizeNumber(field, value) : null;
}
