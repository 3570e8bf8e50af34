/*
 * Draws the content of one row in the model list: name, badges, an optional price line, and the
 * buttons for information and favourites. The row element itself, with its highlight and its
 * choosing, belongs to the list around it, which is why the buttons hide by a group class and stop
 * their own clicks. `modelRowSize` tells that list how high to expect a row before it is drawn, so
 * it has to agree with what `PriceLine` shows. The row for signing in to the gateway is here too,
 * laid out in the same way.
 */
import { Badge, Button, mergeClasses, ProviderLogo } from '@vorn/ui';
import { ArrowUpRight, Check, GraduationCap, Star } from 'lucide-react';
import { type CatalogModel, isGatewayModel } from '../../selection/modelCatalog';
import { ModelInfoButton } from './ModelInfoPopover';
import { hasPrice, isFreeModel } from './modelList';

/**
 * The keys must cover each possible `costTier`, since `PriceLine` takes the entry apart without
 * checking that there is one. `label` is the spoken and hover text for the bare mark.
 */
const COST_TIERS = {
  low: { mark: '$', label: 'Cost: Low' },
  medium: { mark: '$$', label: 'Cost: Medium' },
  high: { mark: '$$$', label: 'Cost: High' },
  'very-high': { mark: '$$$+', label: 'Cost: Very High' },
};

/**
 * A free model that has `hasByok` set does not read `Free`. The row height and the price line both
 * ask this, so they cannot disagree on it.
 */
const showsFree = (model: CatalogModel) => isFreeModel(model) && !model.hasByok;

/** Rows with a price are higher. */
export const modelRowSize = (model: CatalogModel): number => (showsFree(model) || hasPrice(model) ? 46 : 28);

/**
 * Rests on the same two tests as `modelRowSize`, 46 with a price and 28 without. A new reason to
 * show or hide this line has to go into both, or the list reckons with wrong heights.
 */
function PriceLine({ model }: { model: CatalogModel }) {
  const className = 'w-fit text-xs text-muted-foreground';
  if (showsFree(model)) {
    return (
      <span data-qa-id={`vorn-model-free-label-${model.id}`} className={className}>
        Free
      </span>
    );
  }
  // The second test also narrows the type, so that the lookup below is never made with an
  // undefined tier.
  if (!hasPrice(model) || !model.costTier) return null;
  const { mark, label } = COST_TIERS[model.costTier];
  return (
    <span role="img" aria-label={label} title={label} data-qa-id={`vorn-model-cost-${model.id}`} className={className}>
      {mark}
    </span>
  );
}

/**
 * Asks `isFreeModel` and not `showsFree`, so a free model with `hasByok` still carries the notice
 * about training next to its badge, although its price line does not say `Free`.
 */
function ModelBadges({ model }: { model: CatalogModel }) {
  const isFree = isFreeModel(model);
  if (!isFree && !model.hasByok) return null;
  const notice = 'Data may be used for training.';
  return (
    <span data-qa-id={`vorn-model-badges-${model.id}`} className="flex items-center gap-1">
      {model.hasByok && (
        <Badge variant="secondary" data-qa-id={`vorn-model-byok-badge-${model.id}`}>
          BYOK
        </Badge>
      )}
      {isFree && (
        <span
          role="img"
          aria-label={notice}
          title={notice}
          data-qa-id={`vorn-model-data-training-${model.id}`}
          className="flex text-muted-foreground"
        >
          <GraduationCap className="size-3" />
        </span>
      )}
    </span>
  );
}

interface ModelRowProps {
  model: CatalogModel;
  isCurrent: boolean;
  isFavorite: boolean;
  showsProvider: boolean;
  onToggleFavorite: () => void;
}

/** Buttons of the highlighted row. In all others the Tab key would stop at them, with hundreds of models. */
const quietButton = 'invisible group-data-[selected=true]/command-item:visible focus:visible data-popup-open:visible';

/**
 * Keeps no state of its own: the star follows `isFavorite`, and a click only reports back. The
 * star of a favourite drops `quietButton` and so stays visible in rows that are not highlighted,
 * while the star of other models shows only as the quiet class allows. The information button is
 * there for gateway models only.
 */
export function ModelRow({ model, isCurrent, isFavorite, showsProvider, onToggleFavorite }: ModelRowProps) {
  const favoriteLabel = isFavorite ? 'Remove from favorites' : 'Add to favorites';
  return (
    <>
      {showsProvider && (
        <span data-qa-id={`vorn-model-option-provider-${model.id}`} className="mt-[3px] flex self-start">
          <ProviderLogo provider={model.providerID} variant="color" size={14} fallbackLabel={model.providerName} />
        </span>
      )}
      <span className="grid min-w-0 flex-1">
        <span className="flex min-w-0 items-center gap-1.5">
          <span className="truncate" title={model.name}>
            {model.name}
          </span>
          {showsProvider && (
            <span className="max-w-[45%] shrink-0 truncate text-xs text-muted-foreground">{model.providerName}</span>
          )}
          <ModelBadges model={model} />
          {isCurrent && (
            <>
              <Check className="size-3.5" />
              <span className="sr-only">Current model</span>
            </>
          )}
        </span>
        <PriceLine model={model} />
      </span>
      <span className="-my-1 flex shrink-0 items-center">
        {isGatewayModel(model) && <ModelInfoButton model={model} className={quietButton} />}
        <Button
          variant="ghost"
          size="icon-xs"
          aria-label={favoriteLabel}
          title={favoriteLabel}
          aria-pressed={isFavorite}
          data-qa-id={`vorn-model-favorite-${model.id}`}
          className={isFavorite ? 'text-chart-3' : quietButton}
          onClick={(event) => {
            // Keeps the click from the row, which would take it as choosing the model and not just
            // marking it.
            event.stopPropagation();
            onToggleFavorite();
          }}
        >
          <Star className={mergeClasses(isFavorite && 'fill-current')} />
        </Button>
      </span>
    </>
  );
}

/**
 * Has two lines of text like a row with a price, and the list estimates it at the same height of
 * 46.
 */
export const GatewaySignInRow = () => (
  <>
    <ProviderLogo provider="vorn" variant="color" size={14} fallbackLabel="Vorn" />
    <span className="grid min-w-0 flex-1">
      <span>Connect to Vorn</span>
      <span className="text-xs text-muted-foreground">Use your models and credits</span>
    </span>
    <ArrowUpRight />
  </>
);
