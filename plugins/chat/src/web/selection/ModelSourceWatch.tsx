import { ContributionView, useContributions } from '@vorn/kernel/react';
import { type ModelSourceImplementation, modelSourcePoint, type ModelSourceState } from '@vorn/plugin-chat/contracts';
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';

/** A local model server, as the model picker shows it. */
export interface ModelSourceInfo {
  providerId: string;
  title: string;
  settingsSection?: string;
  status: string | null;
  hasModels: boolean;
  /** What its models are called, by id, also while nothing lists them. */
  modelNames: Readonly<Record<string, string>>;
  pending: boolean;
  start(): Promise<void>;
}

const UNKNOWN: ModelSourceState = { status: null, pending: true };

function StateReport({ state, onState }: { state: ModelSourceState; onState: (state: ModelSourceState) => void }) {
  // As text, so that the same models sent again are no change.
  const text = JSON.stringify(state);
  useEffect(() => onState(JSON.parse(text) as ModelSourceState), [text, onState]);
  return null;
}

/**
 * The local model source, and the view that has to stand somewhere for its state to be known. Models that come or go
 * there are read anew, and so is one that was loaded: only now it is known how much it can keep in mind.
 */
export function useModelSource(refresh: () => Promise<void>) {
  const source = useContributions(modelSourcePoint).find(({ implementation }) => implementation !== undefined);
  const [state, setState] = useState(UNKNOWN);
  const latestRefresh = useRef(refresh);
  latestRefresh.current = refresh;
  const known = useRef<{ models: string; isReady: boolean }>(undefined);

  const follow = useCallback((next: ModelSourceState) => {
    setState(next);
    if (next.pending) return;
    const { current: before } = known;
    const now = { models: (next.modelIds ?? []).join('\n'), isReady: next.status === 'ready' };
    known.current = now;
    if (!before || (now.models === before.models && (before.isReady || !now.isReady))) return;
    // The models that are known stay.
    latestRefresh.current().catch(() => {});
  }, []);

  const info = useMemo<ModelSourceInfo | undefined>(() => {
    if (!source) return undefined;
    const { aiProviderId, title, settingsSection } = source.metadata;
    return {
      providerId: aiProviderId,
      title,
      ...(settingsSection !== undefined && { settingsSection }),
      status: state.status,
      hasModels: (state.modelIds ?? []).length > 0,
      modelNames: state.modelNames ?? {},
      pending: state.pending,
      async start() {
        await source.implementation?.start();
        await latestRefresh.current();
      },
    };
  }, [source, state]);

  const watch = source && (
    <ContributionView
      key={source.key}
      contribution={source}
      select={({ State }: ModelSourceImplementation) => State}
      props={{ children: (current: ModelSourceState) => <StateReport state={current} onState={follow} /> }}
    />
  );
  return { info, watch };
}
