import { createValue } from '@vorn/kernel';

/** The plugins for whose tools the user chose not to sign in. Signing in forgets them. */
export class DeclinedSignIns {
  readonly #scopes = createValue<readonly string[]>([]);
  readonly subscribe = this.#scopes.subscribe;

  get scopes(): readonly string[] {
    return this.#scopes.get();
  }

  has(pluginId: string): boolean {
    return this.scopes.includes(pluginId);
  }

  decline(pluginId: string): void {
    if (!this.has(pluginId)) this.#scopes.set([...this.scopes, pluginId]);
  }

  clear(): void {
    if (this.scopes.length > 0) this.#scopes.set([]);
  }
}
