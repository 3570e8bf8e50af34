/*
 * Works out what the button of the model selector shows and hands it to a render function. The
 * pending and problem flags of the selection hook are folded into three outcomes, a problem,
 * loading or a value, and these choose both the label and its accessible name. The browsing state
 * is held here too and provided to what the render function draws, so it lasts as long as the
 * trigger does.
 */
import type { ComposerPopoverTrigger } from '@vorn/plugin-chat/contracts';
import { SkeletonBlock } from '@vorn/ui';
import { TriangleAlert } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useChatModelSelection } from '../../selection/modelSelection';
import { ChosenModel } from './ChosenModel';
import { ModelSelectorValue } from './ModelSelector';
import { BrowsingContext, NOTHING_BROWSED } from './useBrowsing';

const LoadingTrigger = () => (
  <span data-awaited className="flex items-center gap-1.5">
    <SkeletonBlock className="size-3.5" />
    <SkeletonBlock className="h-3 w-16" />
    <span className="sr-only">Loading models…</span>
  </span>
);

const ProblemTrigger = () => (
  <span className="flex items-center gap-1.5">
    <TriangleAlert className="text-warning" /> Models unavailable
  </span>
);

export function ModelSelectorTrigger({ children }: { children: (trigger: ComposerPopoverTrigger) => ReactNode }) {
  const browsing = useState(NOTHING_BROWSED);
  const { model, catalog, isCatalogPending, catalogProblem, isSelectionPending, isCatalogError, modelSource } =
    useChatModelSelection();
  // A known model wins: while there is one, neither the skeleton nor the warning shows, even if
  // the catalog is still pending.
  const hasNoModel = (isCatalogPending || isSelectionPending) && !model;
  const hasProblem = hasNoModel && catalogProblem !== undefined;
  const isLoading = hasNoModel && !hasProblem;
  // A catalog that is absent once nothing is pending counts as empty too. A model source alone
  // keeps the trigger enabled, even with no models and no providers.
  const isEmpty = !isCatalogPending && !catalog?.models.length && !catalog?.providers.length && !modelSource;
  const value = hasProblem ? <ProblemTrigger /> : <ModelSelectorValue />;
  const label = <ChosenModel>{isLoading ? <LoadingTrigger /> : value}</ChosenModel>;
  return (
    <BrowsingContext value={browsing}>
      {children({
        label,
        ariaLabel: isLoading ? 'Loading models' : hasProblem ? 'Models unavailable' : 'Select model',
        busy: isCatalogPending && catalogProblem === undefined,
        disabled: isCatalogError || isEmpty,
      })}
    </BrowsingContext>
  );
}
