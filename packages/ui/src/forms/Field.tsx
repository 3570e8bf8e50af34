/*
 * Lays out form fields: sets and groups stack them, and a field arranges a control with its label,
 * help and errors. The parts share no React state and work together through the DOM: one writes
 * `data-slot`, `data-orientation` or `data-variant`, and the classes of its relatives select on
 * it. Renaming a slot therefore changes layout without a type error.
 */
import type { ReactNode } from 'react';
import { mergeClasses } from '../styling/mergeClasses';
import { styledPart } from '../styling/styledPart';
import type { PartProps } from '../styling/styledPart';
import { variants } from '../styling/variants';
import type { VariantProps } from '../styling/variants';

const linkClass = '[&_a]:underline [&_a:hover]:text-foreground';

export const FieldSet = styledPart('fieldset', 'field-set', 'flex min-w-0 flex-col gap-4');

/**
 * `variant` sets the text size and also goes to `data-variant`, because a `FieldDescription` right
 * after a legend of variant `legend` moves up by it.
 */
export function FieldLegend({
  variant = 'legend',
  className,
  ...props
}: PartProps<'legend'> & { variant?: 'legend' | 'label' }) {
  return (
    <legend
      data-slot="field-legend"
      data-variant={variant}
      {...props}
      className={mergeClasses('mb-1.5 font-medium', variant === 'legend' ? 'text-base' : 'text-sm', className)}
    />
  );
}

export const FieldGroup = styledPart(
  'div',
  'field-group',
  '@container/field-group flex w-full flex-col gap-5 data-[slot=checkbox-group]:gap-3 *:data-[slot=field-group]:gap-4',
);

/**
 * `group/field` lets parts inside read the field's attributes. `responsive` begins as the column
 * and repeats the row rules behind the container query, so a change to `horizontal` usually
 * belongs there too.
 */
const fieldStyles = variants({
  base: 'group/field flex w-full gap-2 data-[invalid=true]:text-destructive',
  variants: {
    orientation: {
      vertical: 'flex-col *:w-full [&>.sr-only]:w-auto',
      horizontal: [
        'flex-row items-center *:data-[slot=field-label]:flex-auto has-[>[data-slot=field-content]]:items-start',
        // By what only these controls have: where :has() names a role, each change of a page looks at all that have one.
        'has-[>[data-slot=field-content]]:[&>:is([data-checked],[data-unchecked],[data-indeterminate])]:mt-px',
      ],
      // The group is wide enough from 448 px up.
      responsive: [
        'flex-col *:w-full @md/field-group:flex-row @md/field-group:items-center @md/field-group:*:w-auto [&>.sr-only]:w-auto',
        '@md/field-group:*:data-[slot=field-label]:flex-auto @md/field-group:has-[>[data-slot=field-content]]:items-start',
        '@md/field-group:has-[>[data-slot=field-content]]:[&>:is([data-checked],[data-unchecked],[data-indeterminate])]:mt-px',
      ],
    },
  },
  defaultVariants: { orientation: 'vertical' },
});

/** A control with its label, help and errors. `data-invalid` colours it, `data-disabled` dims its labels. */
export function Field({
  orientation = 'vertical',
  className,
  ...props
}: PartProps<'div'> & VariantProps<typeof fieldStyles>) {
  return (
    <div
      data-slot="field"
      data-orientation={orientation}
      role="group"
      {...props}
      className={fieldStyles({ orientation, className })}
    />
  );
}

export const FieldContent = styledPart('div', 'field-content', 'flex min-w-0 flex-1 flex-col gap-0.5');

/**
 * Dims inside an ancestor with `data-disabled=true`, or after a disabled sibling with the `peer`
 * class. The second way needs the control before the label in the markup.
 */
export const FormLabel = styledPart(
  'label',
  'label',
  [
    'flex items-center gap-2 text-sm leading-[calc(var(--app-ui-text-size)+3px)] font-medium select-none',
    'in-data-[disabled=true]:pointer-events-none in-data-[disabled=true]:opacity-50',
    'peer-disabled:cursor-not-allowed peer-disabled:opacity-50 peer-data-disabled:cursor-not-allowed peer-data-disabled:opacity-50',
  ].join(' '),
);

/** A label around a whole field is a card: all of it is the control. */
const choiceCardClass = [
  'has-[>[data-slot=field]]:w-full has-[>[data-slot=field]]:flex-col has-[>[data-slot=field]]:items-stretch has-[>[data-slot=field]]:rounded-lg has-[>[data-slot=field]]:border *:data-[slot=field]:p-2.5',
  'has-[>[data-slot=field]]:transition-colors has-[>[data-slot=field]]:not-has-data-disabled:hover:bg-state-hover',
  'has-data-checked:on-tint has-data-checked:border-primary/45 has-data-checked:bg-primary/4 has-[>[data-slot=field]]:has-data-checked:hover:bg-primary/6',
  'has-[>[data-slot=field]]:has-focus-visible:border-ring has-[>[data-slot=field]]:has-focus-visible:ring-3 has-[>[data-slot=field]]:has-focus-visible:ring-ring/34',
  '[&>[data-slot=field]_:is([role=checkbox],[role=radio],[role=switch])]:focus-visible:ring-0',
].join(' ');

/**
 * The card's width, frame and padding depend on a direct child with `data-slot=field`; without one
 * the label stays `w-fit`.
 */
export const FieldLabel = styledPart(FormLabel, 'field-label', `w-fit ${choiceCardClass}`);

export const FieldDescription = styledPart(
  'p',
  'field-description',
  [
    'text-left text-sm leading-snug font-normal text-muted-foreground',
    'group-data-[orientation=horizontal]/field:text-balance [[data-slot=field-legend][data-variant=legend]+&]:-mt-1.5',
    linkClass,
  ].join(' '),
);

/**
 * A missing error or message counts as an empty string. Two errors that both say "Required" leave
 * one message, returned as plain text; "Required" and "Too short" make a list of two. No errors
 * give undefined, so `FieldError` renders nothing. The set also makes the messages unique enough
 * to be keys.
 */
function errorContent(errors: readonly ({ message?: string | undefined } | undefined)[]): ReactNode {
  const messages = [...new Set(errors.map((error) => error?.message ?? ''))];
  if (messages.length <= 1) return messages[0];
  return (
    <ul className="ml-4 flex list-disc flex-col gap-1">
      {messages.filter(Boolean).map((message) => (
        <li key={message}>{message}</li>
      ))}
    </ul>
  );
}

/** What is wrong with a field: its children, else each message of `errors` once. Without either it is not there. */
export function FieldError({
  errors = [],
  className,
  children,
  ...props
}: PartProps<'div'> & { errors?: readonly ({ message?: string | undefined } | undefined)[] | undefined }) {
  // Only null or undefined children fall back to `errors`. Children of `false` or an empty string
  // are kept, so nothing is shown even if `errors` has messages.
  const content = children ?? errorContent(errors);
  if (!content) return null;
  return (
    <div
      data-slot="field-error"
      role="alert"
      {...props}
      className={mergeClasses('text-sm leading-snug font-normal wrap-anywhere text-destructive', className)}
    >
      {content}
    </div>
  );
}
