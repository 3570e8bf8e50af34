import { useRender } from '@base-ui/react/use-render';
import type { ComponentPropsWithRef, ElementType, SyntheticEvent } from 'react';

type State = Record<string, unknown>;

export type QuestionnairePartProps<Tag extends ElementType, PartState extends State = State> = Omit<
  ComponentPropsWithRef<Tag>,
  'className'
> & {
  className?: string | undefined;
  /** The element to use instead, or a function that makes it. */
  render?: useRender.RenderProp<PartState>;
};

/** Draws a part: its own attributes first, so that the caller's win, and its state as `data-` attributes. */
export const usePart = <PartState extends State>(
  tag: keyof React.JSX.IntrinsicElements,
  { render, ref, ...given }: { render?: useRender.RenderProp<PartState> | undefined; ref?: unknown },
  state: PartState,
  own: Record<string, unknown> = {},
  ownRef?: React.Ref<HTMLElement>,
) =>
  useRender({
    defaultTagName: tag,
    render: render as useRender.RenderProp<PartState>,
    state,
    ref: [ownRef, ref as React.Ref<HTMLElement>].filter((each) => each !== undefined) as React.Ref<HTMLElement>[],
    props: { ...own, ...given },
  });

/** The caller's handler runs first and can stop the questionnaire's. */
export const callerFirst =
  <Event extends SyntheticEvent>(caller: ((event: Event) => void) | undefined, own: (event: Event) => void) =>
  (event: Event): void => {
    caller?.(event);
    if (!event.defaultPrevented) own(event);
  };
