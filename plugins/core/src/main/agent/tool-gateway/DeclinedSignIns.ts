/** The plugins for whose tools the user chose not to sign in. Signing in forgets them. */
export class DeclinedSignIns {
  #scopes: readonly string[] = [];
  readonly #listeners = new Set<() => void>();

  get scopes(): readonly string[] {
    return this.#scopes;
  }

  has(pluginId: string): boolean {
    return this.#scopes.includes(pluginId);
  }

  decline(pluginId: string): void {
    if (!this.has(pluginId)) this.#change([...this.#scopes, pluginId]);
  }

  clear(): void {
    if (this.#scopes.length > 0) this.#change([]);
  }

  subscribe(listener: () => void): () => void {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  }

  #change(scopes: readonly string[]): void {
    this.#scopes = scopes;
    for (const listener of this.#listeners) listener();
  }
}
