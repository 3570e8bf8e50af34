/*
 * Keeps one boolean for each named key and tells subscribers which keys changed. `set` accepts a
 * key only from its owner and only once it is declared, so declarations have to come first. The
 * scope is not stored with a value but looked up through the declarations whenever it is needed.
 * Both ways of writing update the map before they notify, and notify only when something differs,
 * so a listener that evaluates a clause sees the new values.
 */
import { evaluateWhen, type WhenClause } from '../definitions/when';
import type { Disposer } from '../disposables';
import { ownerOf } from '../ids';
import { Listeners } from '../listeners';
import { coversContextKey } from '../manifest/contextKeys';
import type { ContextKeyScope } from '../manifest/schema';

export interface ContextKeyDeclaration {
  /** A final `*` covers every key that begins with the text before it. */
  id: string;
  scope: ContextKeyScope;
}

export type ContextValues = Record<string, boolean>;

/** Named facts about the running app, which `when` clauses test. */
export class ContextKeyService {
  readonly #declarations: ContextKeyDeclaration[] = [];
  readonly #values = new Map<string, boolean>();
  readonly #listeners: Listeners<[changed: ReadonlySet<string>]>;

  constructor(onListenerError: (error: unknown) => void) {
    this.#listeners = new Listeners(onListenerError);
  }

  declare({ id, scope }: ContextKeyDeclaration): void {
    this.#declarations.push({ id, scope });
  }

  /** The first declaration that covers a key governs it. */
  declarationFor(key: string): ContextKeyDeclaration | undefined {
    return this.#declarations.find(({ id }) => coversContextKey(id, key));
  }

  isDeclared(key: string): boolean {
    return this.declarationFor(key) !== undefined;
  }

  set(owner: string, key: string, value: boolean): void {
    if (ownerOf(key) !== owner) {
      throw new Error(`Context key "${key}" is owned by "${ownerOf(key)}", not "${owner}".`);
    }
    if (!this.isDeclared(key)) throw new Error(`Context key "${key}" is not declared.`);
    // Compares with the stored value, not with `get`: a first `false` is stored and announced,
    // although `get` answered `false` before.
    if (this.#values.get(key) === value) return;
    this.#values.set(key, value);
    this.#listeners.notify(new Set([key]));
  }

  /** Makes the values of one scope equal to `values`, in one change. */
  replaceScope(scope: ContextKeyScope, values: ContextValues): void {
    const incoming = new Map(Object.entries(values));
    const changed = new Set<string>();
    // `#keysOf` answers an array of its own, so deleting from the map does not disturb the loop.
    // With a and b stored and only an unchanged a coming in, b is deleted and listeners receive
    // just b.
    for (const key of this.#keysOf(scope)) {
      if (incoming.has(key)) continue;
      this.#values.delete(key);
      changed.add(key);
    }
    for (const [key, value] of incoming) {
      if (this.#values.get(key) === value) continue;
      this.#values.set(key, value);
      changed.add(key);
    }
    if (changed.size > 0) this.#listeners.notify(changed);
  }

  get(key: string): boolean {
    return this.#values.get(key) ?? false;
  }

  snapshot(scope?: ContextKeyScope): ContextValues {
    return Object.fromEntries(this.#keysOf(scope).map((key) => [key, this.get(key)]));
  }

  evaluate(clause: WhenClause | undefined): boolean {
    return evaluateWhen(clause, (key) => this.get(key));
  }

  subscribe(listener: (changed: ReadonlySet<string>) => void): Disposer {
    return this.#listeners.add(listener);
  }

  #keysOf(scope?: ContextKeyScope): string[] {
    const keys = Array.from(this.#values.keys());
    // Without a scope, every key that has a value is returned. With one, a key that no declaration
    // covers is left out.
    return scope ? keys.filter((key) => this.declarationFor(key)?.scope === scope) : keys;
  }
}
