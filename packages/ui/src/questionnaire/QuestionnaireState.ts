/*
 * Keeps the items of one questionnaire by name and decides which is active, in the order of the
 * caller's definitions or else of the document. A move notes in #afterRender what to focus, tells
 * the caller and raises the version; settle does the noted work once the right item is drawn.
 * Items report their own changes through the same changed, so one version number stands for the
 * state of all. Order and progress are worked out anew at each read and never stored.
 */
import { byDocumentOrder, type ItemStatus, type QuestionnaireItemState } from './QuestionnaireItemState';

export interface QuestionnaireItemDefinition {
  name: string;
  required?: boolean;
  disabled?: boolean;
  /**
   * When items are given, shortcut keys go only to choices listed here.
   */
  choices?: readonly { value: string; disabled?: boolean }[];
}

export interface QuestionnaireSettings {
  /** The items in their order. Without them it is that of the document. */
  items?: readonly QuestionnaireItemDefinition[] | undefined;
  /**
   * Held by the caller, it wins over the questionnaire's own choice. A move then shows only once
   * the caller passes the new name.
   */
  item?: string | undefined;
  defaultItem?: string | undefined;
  onItemChange?: ((name: string) => void) | undefined;
  noValidate: boolean;
  shortcuts?: 'letters' | 'numbers' | undefined;
}

/**
 * Choices beyond the last key get none: the tenth has no number.
 */
const SHORTCUT_KEYS = { letters: 'ABCDEFGHIJKLMNOPQRSTUVWXYZ', numbers: '123456789' };

type FocusTarget = 'item' | 'invalid';

/** The items of a questionnaire, which of them is shown, and the way from one to the next. */
export class QuestionnaireState {
  #form: HTMLFormElement | null = null;
  #settings: QuestionnaireSettings;
  readonly #items = new Map<string, QuestionnaireItemState>();
  /**
   * The active item as long as the caller holds none.
   */
  #ownItem: string | undefined;
  /** Done once the change that asked for it is on the screen. */
  #afterRender: { name: string; target: FocusTarget } | 'submit' | undefined;
  #version = 0;
  readonly #listeners = new Set<() => void>();
  /** Items and answers that came, went or changed places. */
  readonly #moves = new MutationObserver((records) => {
    // Only elements can change the order, so changes of mere text draw nothing again.
    const isElement = ({ nodeType }: Node) => nodeType === Node.ELEMENT_NODE;
    if (records.some(({ addedNodes, removedNodes }) => [...addedNodes, ...removedNodes].some(isElement)))
      this.changed();
  });

  constructor(settings: QuestionnaireSettings) {
    this.#settings = settings;
    // Reads the settings, so they have to be set first.
    this.#ownItem = this.#defaultItem;
  }

  /**
   * Called with null when the form goes, which ends the watching. Like subscribe and getVersion it
   * is an arrow function, so it can be handed on without its object and stays the same between
   * drawings.
   */
  readonly attach = (form: HTMLElement | null): void => {
    this.#form = form instanceof HTMLFormElement ? form : null;
    this.#moves.disconnect();
    if (form) this.#moves.observe(form, { subtree: true, childList: true });
  };

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  };

  readonly getVersion = (): number => this.#version;

  readonly changed = (): void => {
    // Raised before the listeners run, because they compare versions to see whether to draw.
    this.#version++;
    for (const listener of this.#listeners) listener();
  };

  get activeName(): string | undefined {
    return this.#settings.item ?? this.#ownItem;
  }

  /**
   * Undefined also when the active name belongs to an item that has not been added.
   */
  get activeItem(): QuestionnaireItemState | undefined {
    const { activeName } = this;
    return activeName === undefined ? undefined : this.#items.get(activeName);
  }

  /** Where the person is: `current` counts from 1. */
  get progress(): { current: number; total: number; first: boolean; last: boolean } {
    const order = this.#order;
    // In the order a, b, c with b active, current is 2 of 3. An active name outside the order
    // gives 0, and neither first nor last.
    const index = order.indexOf(this.activeName ?? '');
    return {
      current: index + 1,
      total: order.length,
      first: index === 0,
      last: index >= 0 && index === order.length - 1,
    };
  }

  get activeStatus(): ItemStatus | undefined {
    return this.progress.current > 0 ? (this.activeItem?.status ?? 'unanswered') : undefined;
  }

  /** Undefined while nobody can tell. */
  get isActiveRequired(): boolean | undefined {
    if (this.progress.current === 0) return undefined;
    const definition = this.#settings.items?.find(({ name }) => name === this.activeName);
    // A definition wins over the settings of the drawn item, and one that does not mention
    // required means optional.
    return definition ? definition.required === true : (this.activeItem?.settings.required ?? false);
  }

  configure(settings: QuestionnaireSettings): void {
    const { item } = this.#settings;
    this.#settings = settings;
    if (settings.item === undefined || settings.item === item) return;
    const pending = this.#afterRender;
    // A submit that waits is not pushed aside, and a move already noted for this item keeps its
    // target, which may be the invalid field.
    if (pending === 'submit' || pending?.name === settings.item) return;
    this.#afterRender = { name: settings.item, target: 'item' };
  }

  addItem(name: string, item: QuestionnaireItemState): () => void {
    this.#items.set(name, item);
    this.changed();
    return () => {
      this.#items.delete(name);
      this.changed();
    };
  }

  /** Called after each drawing: shows an item that exists, and does what had to wait for the screen. */
  settle(): void {
    const [first] = this.#order;
    // The active item is missing or disabled. If one was named, the move to the first is told to
    // the caller and takes the focus; if none was, the first is taken quietly, so the opening
    // drawing does not grab the focus.
    if (first !== undefined && this.progress.current === 0) {
      if (this.activeName !== undefined) return this.#goTo(first);
      this.#ownItem = first;
      this.changed();
      return;
    }
    // Cleared before it is done, since submitting or focusing can lead to another drawing and
    // would otherwise repeat it. A focus whose item is not yet active or drawn stays pending.
    const pending = this.#afterRender;
    if (pending === 'submit') {
      this.#afterRender = undefined;
      this.#form?.requestSubmit();
    } else if (pending && pending.name === this.activeName && this.activeItem) {
      this.#afterRender = undefined;
      if (pending.target === 'item') this.activeItem.focus();
      else this.activeItem.focusInvalid();
    }
  }

  goBack(): void {
    // Current counts from 1, so the third item finds its previous at index 1. On the first item
    // there is none, and nothing happens.
    const previous = this.#order[this.progress.current - 2];
    if (previous !== undefined) this.#goTo(previous);
  }

  /** To the next item, once this one has its answer. */
  goOn(): void {
    const next = this.#order[this.progress.current];
    if (next !== undefined && this.#isActiveValid()) this.#goTo(next);
  }

  /** The same, and on the last item it submits. */
  accept(): void {
    if (!this.progress.last) this.goOn();
    else if (this.#isActiveValid()) this.#form?.requestSubmit();
  }

  skip(): void {
    const { activeItem } = this;
    if (!activeItem || activeItem.settings.required) return;
    const next = this.#order[this.progress.current];
    // Noted before the item is skipped, because skip notifies and may lead to a drawing at once.
    // The submit waits for that drawing, so the form is sent with the skipped item's fields
    // already without their names.
    if (next === undefined) this.#afterRender = 'submit';
    activeItem.skip();
    if (next !== undefined) this.#goTo(next);
  }

  /** Answers whether every item has its answer; if not, it shows the first that has none. */
  validateAll(): boolean {
    // Stops at the first item that fails, so later ones do not yet show as invalid.
    const name = this.#order.find((each) => this.#items.get(each)?.validate(!this.#settings.noValidate) === false);
    if (name === undefined) return true;
    // The active item is on the screen already and is focused directly; #goTo would do nothing for
    // it.
    if (name === this.activeName) this.activeItem?.focusInvalid();
    else this.#goTo(name, 'invalid');
    return false;
  }

  reset(): void {
    for (const item of this.#items.values()) item.reset();
    const first = this.#defaultItem ?? this.#order[0];
    if (first !== undefined) this.#goTo(first);
  }

  /** The key that chooses an answer of the item, by the control's id. */
  shortcutsOf(name: string, item: QuestionnaireItemState): ReadonlyMap<string, string> {
    const { items, shortcuts } = this.#settings;
    if (!shortcuts) return new Map();
    const choices = item.controls.filter(({ value }) => value !== undefined);
    const definition = items?.find((each) => each.name === name);
    const values = definition?.choices?.filter(({ disabled }) => !disabled).map(({ value }) => value);
    // With definitions, the place in the list decides the key, and a choice that is not available
    // keeps its place. If b of a, b, c is not drawn, a has A and c still has C. A choice disabled
    // in the definition takes no place.
    const ordered = items ? (values ?? []).map((value) => choices.find((choice) => choice.value === value)) : choices;
    const keys = SHORTCUT_KEYS[shortcuts];
    return new Map(
      ordered.slice(0, keys.length).flatMap((choice, index) => (choice ? [[choice.id, keys.charAt(index)]] : [])),
    );
  }

  /** Chooses the answer of the active item that has this key. */
  chooseByKey(key: string): HTMLInputElement | undefined {
    const { activeItem, activeName = '' } = this;
    const wanted = this.#settings.shortcuts === 'letters' ? key.toUpperCase() : key;
    const [id] =
      [...(activeItem ? this.shortcutsOf(activeName, activeItem) : [])].find(([, own]) => own === wanted) ?? [];
    // Only finds the input and hands it back; nothing is selected here.
    return activeItem?.controls.find((control) => control.id === id)?.element;
  }

  /**
   * Disabled items are left out. With definitions, only their own disabled counts and not that of
   * the drawn items.
   */
  get #order(): string[] {
    const { items } = this.#settings;
    if (items) return items.filter(({ disabled }) => !disabled).map(({ name }) => name);
    return [...this.#items]
      .filter(([, { settings }]) => !settings.disabled)
      .sort(([, one], [, other]) => byDocumentOrder(one, other))
      .map(([name]) => name);
  }

  get #defaultItem(): string | undefined {
    const { items, defaultItem } = this.#settings;
    // Without definitions nobody can check the name yet; settle moves on if it turns out not to
    // exist.
    if (!items) return defaultItem;
    const enabled = items.filter(({ disabled }) => !disabled);
    return (enabled.find(({ name }) => name === defaultItem) ?? enabled[0])?.name;
  }

  #isActiveValid(): boolean {
    const { activeItem } = this;
    if (!activeItem) return false;
    if (activeItem.validate(!this.#settings.noValidate)) return true;
    // If the item is valid and validate still failed, the platform rejected a field, which
    // validate has already focused and reported.
    if (!activeItem.isValid) activeItem.focusInvalid();
    return false;
  }

  #goTo(name: string, target: FocusTarget = 'item'): void {
    if (name === this.activeName) return;
    // Noted before the caller and the listeners are told, as either may bring about the drawing
    // after which settle looks for it.
    this.#afterRender = { name, target };
    this.#ownItem = name;
    this.#settings.onItemChange?.(name);
    this.changed();
  }
}
