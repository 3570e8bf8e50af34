/*
 * Maps one model of the server's list to the catalog's form. Flags become true only when the
 * server says exactly true, so a missing one reads as false. Optional fields are checked one by
 * one against their schemas, and an unusable value drops out alone.
 */
import type { ProviderModel } from '@vorn/agent-client';
import { ModelInfo, VORN_GATEWAY_PROVIDER_ID, type ModelRef } from '../../../contracts';
import { filledText, validFields } from '../../validFields';

/** "(free)", "($$)" or "($$$+)", with the blanks before it. */
const PRICE_MARK = /\s*\((?:\$+\+?|free)\)/gi;

const { contextWindow, maxOutputTokens, recommendedIndex, description, outputPricePerMillion } = ModelInfo.shape;
const optionalFields = { contextWindow, maxOutputTokens, recommendedIndex, description, outputPricePerMillion };

export function deriveModel(ref: ModelRef, model: ProviderModel): ModelInfo {
  return {
    ...ref,
    name: withoutPriceMarks(model.name),
    variants: variantsOf(model),
    attachments: model.capabilities?.attachment === true,
    reasoning: model.capabilities?.reasoning === true,
    free: model.isFree === true,
    byok: ref.aiProviderId === VORN_GATEWAY_PROVIDER_ID && model.hasUserByokAvailable === true,
    ...validFields(optionalFields, {
      contextWindow: model.limit?.context,
      maxOutputTokens: model.limit?.output,
      recommendedIndex: model.recommendedIndex,
      description: filledText(model.options?.description),
      outputPricePerMillion: model.cost?.output,
    }),
  };
}

function withoutPriceMarks(name: string): string {
  // "Nova ($) Mini" becomes "Nova Mini". "(free)" would become empty, so the original name is used
  // instead.
  return name.replace(PRICE_MARK, '').trim() || name;
}

function variantsOf({ variants, reasoning_options: options }: ProviderModel): string[] {
  const named = Object.keys(variants ?? {});
  // Named variants take precedence; otherwise the values of the "effort" option serve, and without
  // those the list is empty.
  return named.length > 0 ? named : (options?.find(({ type }) => type === 'effort')?.values ?? []);
}
