import { VORN_GATEWAY_PROVIDER_ID } from '@vorn/plugin-core/contracts';
import {
  type CatalogModel,
  type ChatModelRef,
  findCatalogModel,
  isGatewayModel,
  isLocalModel,
  type ModelCatalog,
} from './modelCatalog';

const AUTO_FREE_MODEL_ID = 'vorn-auto/free';
const AUTO_MODEL = /^vorn-auto\//;

const refOf = (model: ChatModelRef | undefined): ChatModelRef | undefined =>
  model && { providerID: model.providerID, modelID: model.modelID };

const isAutoFree = ({ modelID, id, name }: CatalogModel) =>
  modelID === AUTO_FREE_MODEL_ID || id === AUTO_FREE_MODEL_ID || /^\s*auto\s*free\s*$/i.test(name);

const isAuto = ({ modelID, id }: CatalogModel) => AUTO_MODEL.test(modelID) || AUTO_MODEL.test(id);

/** The provider's default model, else the one it recommends first, else its first. */
function providerDefault({ models, defaults }: ModelCatalog, providerId: string): CatalogModel | undefined {
  const offered = models.filter(({ providerID }) => providerID === providerId);
  const recommended = [...offered].sort((a, b) => (a.recommendedIndex ?? Infinity) - (b.recommendedIndex ?? Infinity));
  return offered.find(({ modelID }) => modelID === defaults[providerId]) ?? recommended[0];
}

/** The model of someone who never chose one. */
export function pickDefaultModel(catalog: ModelCatalog | undefined): ChatModelRef | undefined {
  if (!catalog) return undefined;
  const { models, providers } = catalog;
  const ofProvider = () => providers.flatMap(({ id }) => providerDefault(catalog, id) ?? [])[0];
  return refOf(models.find(isAutoFree) ?? models.find(isAuto) ?? ofProvider());
}

const gatewayDefault = ({ defaults }: ModelCatalog): ChatModelRef | undefined => {
  const modelID = defaults[VORN_GATEWAY_PROVIDER_ID];
  return modelID === undefined ? undefined : { providerID: VORN_GATEWAY_PROVIDER_ID, modelID };
};

const gatewayDefaultOrFirst = (catalog: ModelCatalog): ChatModelRef | undefined =>
  findCatalogModel(catalog, gatewayDefault(catalog)) ?? catalog.models.find(isGatewayModel);

/** Kept although nothing lists it, so that the person sees what they had and can sign in again. */
export function expiredGatewayModel(catalog: ModelCatalog): ChatModelRef {
  const unlisted = gatewayDefault(catalog) ?? { providerID: VORN_GATEWAY_PROVIDER_ID, modelID: AUTO_FREE_MODEL_ID };
  const model = gatewayDefaultOrFirst(catalog) ?? unlisted;
  return { providerID: model.providerID, modelID: model.modelID };
}

/** What takes the place of a model that was not chosen or cannot be used any more. */
export function pickFallbackModel(
  catalog: ModelCatalog | undefined,
  recent: readonly ChatModelRef[] = [],
): ChatModelRef | undefined {
  if (!catalog) return undefined;
  if (catalog.vornSignInExpired) return expiredGatewayModel(catalog);
  if (catalog.providerReady === undefined) return pickDefaultModel(catalog);
  const isListed = (model: ChatModelRef) => findCatalogModel(catalog, model) !== undefined;
  if (!catalog.providerReady) {
    const known = recent.find((model) => isListed(model) && !isGatewayModel(model));
    return refOf(known ?? firstOutsideGateway(catalog));
  }
  if (catalog.organizationId !== null) return refOf(gatewayDefaultOrFirst(catalog));
  const autoFree = { providerID: VORN_GATEWAY_PROVIDER_ID, modelID: AUTO_FREE_MODEL_ID };
  return refOf([...recent, autoFree].find(isListed)) ?? pickDefaultModel(catalog);
}

function firstOutsideGateway({ providers, models, defaults }: ModelCatalog): CatalogModel | undefined {
  return providers
    .filter(({ id }) => id !== VORN_GATEWAY_PROVIDER_ID)
    .flatMap(({ id }) => {
      const wanted = defaults[id];
      const isWanted = ({ providerID, modelID }: CatalogModel) =>
        providerID === id && (wanted === undefined || modelID === wanted);
      return models.find(isWanted) ?? [];
    })[0];
}

/** The model where it can be used. */
export function validateModelChoice(
  catalog: ModelCatalog | undefined,
  model: ChatModelRef | undefined,
): ChatModelRef | undefined {
  if (!catalog || !model) return undefined;
  if (isGatewayModel(model)) {
    if (catalog.providerReady === false) return undefined;
    if (catalog.vornSignInExpired && !catalog.models.some(isGatewayModel)) return refOf(model);
  }
  return refOf(findCatalogModel(catalog, model));
}

/**
 * The model that a chat goes on with. What was said to a local one goes to no other by itself: it stays although nothing
 * lists it while its server is off.
 */
export const keepChatModel = (
  catalog: ModelCatalog | undefined,
  model: ChatModelRef | undefined,
): ChatModelRef | undefined => (model && isLocalModel(model) ? refOf(model) : validateModelChoice(catalog, model));
