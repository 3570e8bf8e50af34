import { useContributions, useKernel } from '@vorn/kernel/react';
import { paneKindPoint } from '@vorn/plugin-work-sessions/contracts';
import { useSyncExternalStore } from 'react';

export type NewSessionPaneKind = ReturnType<typeof useNewSessionPaneKinds>[number];

/** The kinds of pane that a new session can begin with. One that is not available now says why. */
export function useNewSessionPaneKinds() {
  const contributions = useContributions(paneKindPoint);
  const { contextKeys } = useKernel();
  const kinds = contributions
    .flatMap(({ key, metadata, implementation }) =>
      implementation && metadata.launch.newSession ? [{ key, metadata, Icon: implementation.icon }] : [],
    )
    .toSorted((one, other) => one.metadata.order - other.metadata.order);
  // One text for all: it changes when a kind becomes available or stops to be.
  const availability = useSyncExternalStore(
    (listener) => {
      const stop = contextKeys.subscribe(listener);
      return () => void stop();
    },
    () => kinds.map(({ metadata }) => Number(contextKeys.evaluate(metadata.availableWhen))).join(''),
  );
  return kinds.map((kind, index) => {
    const { title, unavailableHint } = kind.metadata;
    const hint = unavailableHint ?? `${title} isn't available right now.`;
    return { ...kind, unavailableHint: availability[index] === '1' ? undefined : hint };
  });
}
