export {
  FERNHOLD_SIGNED_IN_CONTEXT_KEY,
  apiKeyReaders,
  FernholdUser,
  FernholdSession,
  initialFernholdAccountState,
  accountObject,
} from './account';
export { FERNHOLD_LINKED_ACCOUNT, FERNHOLD_MODEL_CATALOG, FERNHOLD_TELEMETRY_EVENTS } from './constants';
export { fernholdPlugin } from './manifest';
