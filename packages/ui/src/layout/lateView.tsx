import {
  type ComponentType,
  createContext,
  createElement,
  type FunctionComponent,
  type ReactNode,
  use,
  useEffect,
  useState,
} from 'react';

/** What stands in the place of the next late view until it is there. */
export const LoadingContext = createContext<ReactNode>(null);

export type LateView<Props extends object> = FunctionComponent<Props> & {
  /** Loads the view before it is shown. */
  preload: () => Promise<void>;
};

/**
 * A view whose code loads when it is first shown. It appears as soon as it is there; one of React's `lazy` appears 300 ms
 * after its place was drawn empty at the earliest.
 */
export function lateView<Props extends object = object>(load: () => Promise<ComponentType<Props>>): LateView<Props> {
  let view: ComponentType<Props> | undefined;
  let loading: Promise<unknown> | undefined;
  const start = () =>
    (loading ??= load().then(
      (loaded) => (view = loaded),
      (error: unknown) => {
        // Whoever shows it next tries again.
        loading = undefined;
        throw error;
      },
    ));
  function Late(props: Props) {
    const placeholder = use(LoadingContext);
    const [outcome, setOutcome] = useState<{ error?: unknown }>();
    // It may have come since this was drawn, while the person was elsewhere.
    const isDrawn = view !== undefined;
    useEffect(() => {
      if (isDrawn) return undefined;
      let isShown = true;
      start().then(
        () => isShown && setOutcome({}),
        (error: unknown) => isShown && setOutcome({ error }),
      );
      return () => {
        isShown = false;
      };
    }, [isDrawn]);
    if (view) return <LoadingContext value={null}>{createElement(view, props)}</LoadingContext>;
    if (outcome) throw outcome.error;
    return placeholder;
  }
  return Object.assign(Late, {
    // Only a head start: what fails is told where the view shows.
    preload: () =>
      start().then(
        () => {},
        () => {},
      ),
  });
}
