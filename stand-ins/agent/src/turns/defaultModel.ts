import type { ModelReference } from '@vorn/agent-client';
import { splitModel } from '../config/agents';
import type { Instance } from '../instances/Instance';
import { SCRIPTED_MODEL, SCRIPTED_PROVIDER } from '../models/Providers';
import type { SessionRecord } from '../sessions/Sessions';

/** The model of a prompt that names none: the session's last one, the configured one, or the built-in one. */
export function defaultModel({ model }: SessionRecord, { config }: Instance): ModelReference {
  if (model) return { providerID: model.providerID, modelID: model.id };
  if (config.merged.model) return splitModel(config.merged.model);
  return { providerID: SCRIPTED_PROVIDER, modelID: SCRIPTED_MODEL };
}
