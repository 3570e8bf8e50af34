/*
 * Ranks the whole catalog against this machine and shows the outcome as two cards, one for chat
 * and coding and one for small models. Each row is a toggle button that reports its model to the
 * caller, and the caller's `selectedModelId` comes back to mark it. The ranking depends on models
 * and hardware alone, so a new selection redraws the rows without ranking again.
 */
import { focusRing, mergeClasses } from '@vorn/ui';
import { Feather, type LucideIcon, MessageSquare } from 'lucide-react';
import { memo, useMemo } from 'react';
import type { CatalogModel, HardwareProfile } from '../../../contracts';
import { type Recommendation, recommendModels } from '../rules/recommendModels';
import { CatalogModelIdentity } from '../table/CatalogModelIdentity';
import { ModelPerformanceCell } from '../table/ModelPerformanceCell';

interface Choice {
  selectedModelId: string | undefined;
  onSelectModel: (model: CatalogModel) => void;
}

interface RecommendationGroupProps extends Choice {
  icon: LucideIcon;
  title: string;
  recommendations: readonly Recommendation[];
}

export const recommendationsClass = 'grid gap-3 @2xl:grid-cols-2';

/**
 * An empty group keeps its card and says so, which leaves the other card in its place.
 */
const RecommendationGroup = (props: RecommendationGroupProps) => {
  const { icon: Icon, title, recommendations, selectedModelId, onSelectModel } = props;
  return (
    <div className="content-start divide-y divide-border-subtle overflow-clip rounded-lg border">
      <h3 className="flex h-9 items-center gap-2 px-3 font-medium">
        <Icon />
        {title}
      </h3>
      {recommendations.length === 0 && (
        <p className="px-3 py-4 text-muted-foreground">No compatible GGUF models are available in this category.</p>
      )}
      {recommendations.map(({ model, compatibility }) => {
        const isSelected = model.id === selectedModelId;
        return (
          <button
            key={model.id}
            type="button"
            aria-label={`View ${model.name} details`}
            aria-pressed={isSelected}
            onClick={() => onSelectModel(model)}
            className={mergeClasses(
              'grid min-h-12 w-full grid-cols-[minmax(0,1fr)_11em] items-center gap-x-2 px-3 py-1 text-left ring-inset hover:bg-state-hover',
              focusRing,
              isSelected && 'on-tint bg-state-selected hover:bg-state-selected',
            )}
          >
            <CatalogModelIdentity model={model} />
            <ModelPerformanceCell
              hasHardware
              compatibility={compatibility}
              hasQuantizations={model.quantizations.length > 0}
            />
          </button>
        );
      })}
    </div>
  );
};

interface ModelRecommendationsProps extends Choice {
  /** The whole catalog, whatever is searched for. */
  models: readonly CatalogModel[];
  /**
   * Required here: the caller leaves the section out until a profile is known, which is also why
   * the cells get a plain `hasHardware`.
   */
  hardware: HardwareProfile;
}

/**
 * `memo` skips the section while the user types, since the search text is not among its props.
 * This holds only as long as `onSelectModel` and the other props keep their identity between
 * renders.
 */
export const ModelRecommendations = memo(({ models, hardware, ...choice }: ModelRecommendationsProps) => {
  const { coding, small } = useMemo(() => recommendModels(models, hardware), [models, hardware]);
  return (
    <section aria-labelledby="recommended-models" className="@container grid gap-2">
      <h2 id="recommended-models" className="font-medium">
        Recommended Models
      </h2>
      <div className={recommendationsClass}>
        <RecommendationGroup {...choice} icon={MessageSquare} title="Chat & coding" recommendations={coding} />
        <RecommendationGroup {...choice} icon={Feather} title="Lightweight models" recommendations={small} />
      </div>
    </section>
  );
});
