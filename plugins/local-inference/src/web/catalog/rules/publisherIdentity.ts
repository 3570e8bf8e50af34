/*
 * Maps the many spellings of a publisher to one display name and, where there is one, a logo. A
 * name is reduced to a key and looked up in a fixed table; a publisher not found there keeps its
 * name as written. Initials take another path: they come from the given text, not from the display
 * name.
 */
import { initialsOf } from '@vorn/ui';

/** A name in the icon set of AI providers, without its variant. */
export interface PublisherIdentity {
  /**
   * The name to show, which may differ from the catalog's: dphn becomes Dolphin.
   */
  displayName: string;
  /** The publisher's logo; without one its initials are shown. */
  mark?: string;
  /** Logos that seem to stand too high. */
  isLowered?: true;
}

/**
 * Spread into both Google entries, so that mark and position stay alike.
 */
const google = { mark: 'google', isLowered: true } as const;

/** Catalogs write publishers in many ways. The key is all that is left without blanks, marks and capitals. */
const publisherIdentities: Readonly<Record<string, PublisherIdentity>> = {
  ai2: { displayName: 'Ai2', mark: 'ai2' },
  allenai: { displayName: 'Ai2', mark: 'ai2' },
  alibaba: { displayName: 'Alibaba', mark: 'alibaba' },
  alibabacloud: { displayName: 'Alibaba Cloud', mark: 'alibaba' },
  baai: { displayName: 'BAAI', mark: 'baai' },
  cohere: { displayName: 'Cohere', mark: 'cohere' },
  cohereforai: { displayName: 'Cohere For AI', mark: 'cohere' },
  deepseek: { displayName: 'DeepSeek', mark: 'deepseek' },
  deepseekai: { displayName: 'DeepSeek', mark: 'deepseek' },
  dolphin: { displayName: 'Dolphin', mark: 'dolphin' },
  dphn: { displayName: 'Dolphin', mark: 'dolphin' },
  google: { displayName: 'Google', ...google },
  googledeepmind: { displayName: 'Google DeepMind', ...google },
  huggingface: { displayName: 'Hugging Face', mark: 'huggingface' },
  ibm: { displayName: 'IBM', mark: 'ibm' },
  ibmgranite: { displayName: 'IBM Granite', mark: 'ibm' },
  ibmresearch: { displayName: 'IBM Research', mark: 'ibm' },
  kimi: { displayName: 'Moonshot AI', mark: 'moonshot' },
  moonshotai: { displayName: 'Moonshot AI', mark: 'moonshot' },
  meta: { displayName: 'Meta', mark: 'meta' },
  metaai: { displayName: 'Meta', mark: 'meta' },
  metallama: { displayName: 'Meta', mark: 'meta' },
  metamodels: { displayName: 'Meta', mark: 'meta' },
  microsoft: { displayName: 'Microsoft', mark: 'microsoft' },
  minimax: { displayName: 'MiniMax', mark: 'minimax' },
  minimaxai: { displayName: 'MiniMax', mark: 'minimax' },
  mistral: { displayName: 'Mistral AI', mark: 'mistral' },
  mistralai: { displayName: 'Mistral AI', mark: 'mistral' },
  nvidia: { displayName: 'NVIDIA', mark: 'nvidia' },
  nvidianemotron: { displayName: 'NVIDIA', mark: 'nvidia' },
  openai: { displayName: 'OpenAI', mark: 'openai' },
  openaicommunity: { displayName: 'OpenAI', mark: 'openai' },
  qwen: { displayName: 'Qwen', mark: 'qwen' },
  stability: { displayName: 'Stability AI', mark: 'stability' },
  stabilityai: { displayName: 'Stability AI', mark: 'stability' },
  tinyllama: { displayName: 'TinyLlama' },
  xiaomimimo: { displayName: 'Xiaomi MiMo', mark: 'xiaomimimo' },
};

export function publisherIdentity(publisher: string): PublisherIdentity {
  // Keys in the table must have this same form, or they are not found. Meta-Llama becomes
  // metallama and so Meta. A name without Latin letters or digits leaves an empty key, which the
  // table lacks.
  const key = publisher.toLowerCase().replace(/[^a-z0-9]/g, '');
  // A plain lookup would also find what objects inherit: a publisher named constructor would yield
  // a function instead of an identity.
  const known = Object.hasOwn(publisherIdentities, key) ? publisherIdentities[key] : undefined;
  return known ?? { displayName: publisher };
}

export const publisherDisplayName = (publisher: string): string => publisherIdentity(publisher).displayName;

export function publisherInitials(publisher: string): string {
  // Words after the second are dropped. An empty name gives an empty first word and no second.
  // Meta Llama gives ML, although it is shown as Meta.
  const [first = '', second] = publisher.trim().split(/\s+/);
  return initialsOf(first, second);
}
