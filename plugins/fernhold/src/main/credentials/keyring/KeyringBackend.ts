import type { KeyringToken } from '../tokens';

/** A place that may hold the tokens of sites. */
export interface KeyringBackend {
  readonly name: string;
  readonly writable: boolean;
  /** The highest one is asked first and takes what is saved. One of 0 or less is not used. */
  readonly priority: number;
  getToken(domain: string): Promise<KeyringToken | undefined>;
  saveToken(domain: string, token: KeyringToken): Promise<void>;
  deleteToken(domain: string): Promise<void>;
}
