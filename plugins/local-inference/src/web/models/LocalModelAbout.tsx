/*
 * Draws the side panel that tells where a model comes from and what its file is. The local record
 * is always there; the catalog entry is optional and adds the upper section with description,
 * publisher and a way into the catalog. Quantization and size are looked up across both records.
 * The two buttons only report to the callbacks, passing the records they concern.
 */
import { Button, revealActionTitle } from '@vorn/ui';
import { ArrowRight, FolderOpen } from 'lucide-react';
import type { ReactNode } from 'react';
import type { CatalogModel, LocalModel } from '../../contracts';
import { publisherDisplayName } from '../catalog/rules/publisherIdentity';
import { localModelDisplayName } from '../client/modelRecords';
import { formatGigabytes, formatParameterCount } from '../formats';

/**
 * Finds the entry for the quantization that the local model names. The result is undefined without
 * a catalog entry or a matching id, so callers need a fallback. The list row uses it as well.
 */
export const catalogQuantizationOf = ({ catalog }: LocalModel, catalogModel: CatalogModel | undefined) =>
  catalogModel?.quantizations.find(({ id }) => id === catalog?.quantizationId);

/**
 * A fragment keeps dt and dd direct children of the dl, so they fall into the two columns of its
 * grid.
 */
const Fact = ({ label, children }: { label: string; children: ReactNode }) => (
  <>
    <dt className="text-muted-foreground">{label}</dt>
    <dd className="truncate">{children}</dd>
  </>
);

/**
 * The second column may shrink to zero, without which a long value would widen the panel instead
 * of being truncated.
 */
const factsClass = 'grid grid-cols-[5.75rem_minmax(0,1fr)] gap-y-1';

export interface AboutActions {
  onReveal: (model: LocalModel) => void;
  /** Only while there is a catalog. */
  onOpenCatalog: (catalogModel: CatalogModel, model: LocalModel) => void;
}

interface LocalModelAboutProps extends AboutActions {
  model: LocalModel;
  /**
   * Undefined drops the whole upper section, including the button into the catalog.
   */
  catalogModel: CatalogModel | undefined;
}

/** What is known of a model and its file. */
export function LocalModelAbout({ model, catalogModel, onReveal, onOpenCatalog }: LocalModelAboutProps) {
  const quantization = catalogQuantizationOf(model, catalogModel);
  // A recorded size of 0 counts as unknown here and gives way to the size from the catalog. If
  // neither is known, the size line is left out.
  const size = model.sizeBytes || quantization?.sizeBytes;
  return (
    <aside aria-label={`About ${localModelDisplayName(model)}`} className="grid min-w-0 content-start gap-4">
      {catalogModel && (
        <section className="grid justify-items-start gap-2">
          <div>
            <h3 className="font-medium">About</h3>
            <p className="line-clamp-4 leading-snug text-muted-foreground">{catalogModel.description}</p>
          </div>
          <dl className={factsClass}>
            <Fact label="Publisher">{publisherDisplayName(catalogModel.publisher)}</Fact>
            <Fact label="Parameters">{formatParameterCount(catalogModel.numParameters)}</Fact>
            <Fact label="Type">{catalogModel.modelType}</Fact>
          </dl>
          <Button variant="outline" size="xs" onClick={() => onOpenCatalog(catalogModel, model)}>
            View in catalog
            <ArrowRight data-icon="inline-end" />
          </Button>
        </section>
      )}
      <section className="grid justify-items-start gap-2">
        <h3 className="font-medium">File</h3>
        <dl className={factsClass}>
          <Fact label="Source">{model.catalog ? 'Catalog' : 'Imported GGUF'}</Fact>
          {quantization && <Fact label="Quantization">{quantization.method}</Fact>}
          {size ? <Fact label="Size">{formatGigabytes(size)}</Fact> : null}
        </dl>
        <Button variant="outline" size="xs" onClick={() => onReveal(model)}>
          <FolderOpen data-icon="inline-start" />
          {revealActionTitle()}
        </Button>
      </section>
    </aside>
  );
}
