import type { CatalogModel } from '../../../contracts';
import { publisherDisplayName } from './publisherIdentity';

/** All in which a search looks, by the model: a letter more in the search looks again, and the texts stay the same. */
const haystacks = new WeakMap<CatalogModel, string>();

function haystackOf(model: CatalogModel): string {
  const known = haystacks.get(model);
  if (known !== undefined) return known;
  const { name, publisher, description, modelType, libraryName, license, tags, quantizations } = model;
  const texts = [name, publisher, publisherDisplayName(publisher), description, modelType, libraryName, license];
  const haystack = [...texts, ...tags, ...quantizations.map(({ method }) => method)].join(' ').toLowerCase();
  haystacks.set(model, haystack);
  return haystack;
}

/** The models in which every word of the search stands somewhere. */
export function filterCatalogModels(models: readonly CatalogModel[], search: string): readonly CatalogModel[] {
  const terms = search.toLowerCase().split(/\s+/).filter(Boolean);
  return terms.length === 0
    ? models
    : models.filter((model) => terms.every((term) => haystackOf(model).includes(term)));
}
