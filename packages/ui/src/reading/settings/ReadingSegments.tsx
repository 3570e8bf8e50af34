/*
 * Draws a radio group as a strip of joined segments, for a setting with a few values. The parent
 * holds the chosen value and gets the new one through onChange.
 */
import { Radio } from '@base-ui/react/radio';
import type { ReactNode } from 'react';
import { RadioGroup } from '../../forms/RadioGroup';
import { focusRing } from '../../styling/sharedClasses';
import { mergeClasses } from '../../styling/mergeClasses';

interface Segment<Value> {
  value: Value;
  /**
   * Read out as the accessible name, because the content may be just an icon.
   */
  label: string;
  content: ReactNode;
  qaId: string;
}

/**
 * The value should equal that of one segment for it to appear chosen. Segment values also serve as
 * React keys, so they must differ from one another.
 */
interface ReadingSegmentsProps<Value> {
  label: string;
  value: Value;
  segments: readonly Segment<Value>[];
  onChange: (value: Value) => void;
}

/**
 * The raised look hangs on data-checked, which the radio sets itself, so no class has to be worked
 * out per segment.
 */
const segmentClass = mergeClasses(
  'inline-flex min-w-10 items-center justify-center rounded-[5px] border border-transparent px-2.25 text-sm leading-none font-medium whitespace-nowrap select-none',
  'transition-[color,background-color,box-shadow] hover:text-foreground data-checked:bg-background data-checked:text-foreground',
  'data-checked:shadow-[0_0_0_0.5px_var(--hairline),var(--elevation-sm)] dark:data-checked:bg-foreground/12 dark:data-checked:shadow-none',
  focusRing,
);

/** One of a few, all in view. The chosen one is raised. */
export const ReadingSegments = <Value extends string | number>({
  label,
  value,
  segments,
  onChange,
}: ReadingSegmentsProps<Value>) => (
  <RadioGroup<Value>
    aria-label={label}
    value={value}
    onValueChange={onChange}
    className="on-tint flex h-control-sm w-fit gap-0 rounded-md bg-state-selected p-0.5 text-muted-foreground"
  >
    {segments.map(({ value: own, label: name, content, qaId }) => (
      <Radio.Root key={own} value={own} aria-label={name} data-qa-id={qaId} className={segmentClass}>
        {content}
      </Radio.Root>
    ))}
  </RadioGroup>
);
