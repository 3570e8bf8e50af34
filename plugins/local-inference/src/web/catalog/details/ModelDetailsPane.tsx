/*
 * Lays out one model's pane: its name and publisher, the download section, then the facts and
 * capabilities. The pane keeps no state; what the download section needs is passed through
 * untouched, and that section is rebuilt whenever the pane turns to another model. A skeleton with
 * the same outer layout stands in while the details load.
 */
import { Badge, SkeletonBlock, SkeletonText } from '@vorn/ui';
import type { CatalogModel } from '../../../contracts';
import { formatParameterCount, formatTokenCount } from '../../formats';
import { capabilitiesOf } from '../capabilities';
import { ModelDownloadSection } from '../download/ModelDownloadSection';
import { PublisherIcon } from '../PublisherIcon';
import { publisherDisplayName } from '../rules/publisherIdentity';

/**
 * Shared by the pane and its skeleton, so both scroll and space alike.
 */
const paneClass = 'grid min-h-0 grid-cols-1 content-start gap-6 overflow-y-auto overscroll-contain p-4';

function ModelDetails({ model }: { model: CatalogModel }) {
  const capabilities = capabilitiesOf(model);
  // The keys are the visible labels and React keys at once, and the facts appear in the order
  // written here.
  const facts = {
    Parameters: formatParameterCount(model.numParameters),
    'Context Window': formatTokenCount(model.contextWindowSize),
    License: model.license,
    Purpose: model.modelType,
  };
  return (
    <section aria-labelledby="model-details" className="grid gap-3">
      <div>
        <h3 id="model-details" className="font-medium">
          Details
        </h3>
        <p className="leading-snug text-muted-foreground">{model.description}</p>
      </div>
      <dl className="grid grid-cols-2 gap-x-4 gap-y-3">
        {Object.entries(facts).map(([label, value]) => (
          <div key={label}>
            <dt className="text-xs text-muted-foreground">{label}</dt>
            <dd className="wrap-anywhere">{value}</dd>
          </div>
        ))}
        <div className="col-span-full grid gap-1">
          <dt className="text-xs text-muted-foreground">Capabilities</dt>
          <dd className="flex flex-wrap gap-1.5">
            {capabilities.map(({ id, label, icon: Icon }) => (
              <Badge key={id} variant="secondary" className="font-normal">
                <Icon data-icon="inline-start" />
                {/* Here it is what the model makes. */}
                {id === 'embedding' ? 'Embeddings' : label}
              </Badge>
            ))}
            {capabilities.length === 0 && <span className="text-muted-foreground">None listed</span>}
          </dd>
        </div>
      </dl>
    </section>
  );
}

/**
 * Taken from the section's own props, so a prop added there becomes part of the pane's without
 * being listed twice.
 */
type ModelDetailsPaneProps = Parameters<typeof ModelDownloadSection>[0] & {
  /** Changes when a link leads here again. */
  selectionKey: number | undefined;
};

/** Who made a model, how to add it, and what it can do. */
export function ModelDetailsPane({ selectionKey, ...download }: ModelDetailsPaneProps) {
  // The default serves the key below alone; `download` still carries an undefined source on to the
  // section.
  const { source = '', model } = download;
  // The section's key changes with the catalog, the model or the link, and React then mounts a new
  // one, dropping the chosen quantization and any request errors. Opening the same model by a
  // second link turns 'first:a:1' into 'first:a:2'; without the last part the link's quantization
  // would be ignored, as it is read on mount only.
  return (
    <div className={paneClass}>
      <div>
        <h2 className="flex items-center gap-2 pr-8 text-base font-medium">
          <PublisherIcon publisher={model.publisher} size="lg" />
          <span className="truncate">{model.name}</span>
        </h2>
        <p className="text-muted-foreground">{publisherDisplayName(model.publisher)}</p>
      </div>
      <ModelDownloadSection key={`${source}:${model.id}:${selectionKey ?? ''}`} {...download} />
      <ModelDetails model={model} />
    </div>
  );
}

/**
 * Index keys do here because the lists never change, and 'w-full' occurs twice, so the widths
 * could not serve as keys.
 */
export const ModelDetailsSkeleton = () => (
  <div role="status" aria-label="Loading model details" aria-busy className={`${paneClass} animate-late`}>
    <div>
      <SkeletonText className="w-40 text-base" />
      <br />
      <SkeletonText className="w-20" />
    </div>
    <div className="grid gap-3">
      <SkeletonText className="w-32" />
      <SkeletonText className="w-full" />
      <div className="flex gap-2">
        <SkeletonBlock className="h-control flex-1" />
        <SkeletonBlock className="h-control w-28" />
      </div>
      <SkeletonText className="w-full" />
    </div>
    <div className="grid gap-2">
      {['w-16', 'w-full', 'w-full', 'w-2/3'].map((width, index) => (
        <SkeletonText key={index} className={width} />
      ))}
      <div className="grid grid-cols-2 gap-3">
        {[0, 1, 2, 3].map((index) => (
          <SkeletonText key={index} className="w-24" />
        ))}
      </div>
    </div>
  </div>
);
