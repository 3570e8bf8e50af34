/** A choice or a free text that can answer an item. */
interface AnswerControl {
  id: string;
  element: HTMLInputElement;
  /** What a choice stands for; a free text has none. */
  value?: string;
  isDisabled: boolean;
}

export type ItemStatus = 'unanswered' | 'answered' | 'skipped';

interface ItemSettings {
  required: boolean;
  multiple: boolean;
  disabled: boolean;
  /** The caller knows better. */
  invalid: boolean;
}

const isBefore = (one: Node, other: Node) =>
  (one.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING) !== 0;

export const byDocumentOrder = (one: { element: Node | null }, other: { element: Node | null }): number =>
  one.element && other.element && isBefore(one.element, other.element) ? -1 : 1;

export const isRadio = (element: Element): boolean => element instanceof HTMLInputElement && element.type === 'radio';

/** Text fields in which the arrow keys have a meaning of their own while they hold text. */
const PLAIN_TEXT_TYPES = ['email', 'password', 'search', 'tel', 'text', 'textarea', 'url'];

const isBlankText = (element: HTMLInputElement) =>
  PLAIN_TEXT_TYPES.includes(element.type) && element.value.trim() === '';

/** One question with its answers, as they stand now. */
export class QuestionnaireItemState {
  #element: HTMLElement | null = null;
  #settings: ItemSettings = { required: false, multiple: false, disabled: false, invalid: false };
  #controls: AnswerControl[] = [];
  /** Ids of controls; of a single item only the last one chosen. */
  #selected: string[] = [];
  #defaults: string[] = [];
  #isSkipped = false;
  #isAttempted = false;
  #resets = 0;
  readonly #changed: () => void;

  constructor(changed: () => void) {
    this.#changed = changed;
  }

  get element(): HTMLElement | null {
    return this.#element;
  }

  readonly attach = (element: HTMLElement | null): void => {
    this.#element = element;
  };

  get settings(): Readonly<ItemSettings> {
    return this.#settings;
  }

  get resets(): number {
    return this.#resets;
  }

  /** In the order of the document. */
  get controls(): AnswerControl[] {
    if (this.#settings.disabled) return [];
    return this.#controls.filter(({ isDisabled }) => !isDisabled).sort(byDocumentOrder);
  }

  get status(): ItemStatus {
    if (this.#isSkipped) return 'skipped';
    return this.controls.some(({ id }) => this.#selected.includes(id)) ? 'answered' : 'unanswered';
  }

  get isValid(): boolean {
    const { disabled, invalid } = this.#settings;
    return disabled || this.#isLeftOut || (!invalid && this.status === 'answered');
  }

  /** Whether it shows that it is not valid: not before the person has tried to leave it. */
  get isInvalid(): boolean {
    const { disabled, invalid } = this.#settings;
    return !disabled && !this.#isLeftOut && (invalid || (this.#isAttempted && !this.isValid));
  }

  isSelected(id: string): boolean {
    return this.#selected.includes(id);
  }

  configure(settings: ItemSettings): void {
    const isSame = Object.entries(settings).every(
      ([key, value]) => this.#settings[key as keyof ItemSettings] === value,
    );
    if (isSame) return;
    const becomesSingle = this.#settings.multiple && !settings.multiple;
    this.#settings = settings;
    if (becomesSingle) {
      const first = this.controls.find(({ id }) => this.isSelected(id));
      this.#selected = first ? [first.id] : [];
    }
    this.#changed();
  }

  addControl(
    control: AnswerControl,
    { isDefault, isSelected }: Record<'isDefault' | 'isSelected', boolean>,
  ): () => void {
    this.#controls.push(control);
    if (isDefault) this.#defaults.push(control.id);
    if (isSelected && (this.#settings.multiple || this.#selected.length === 0))
      this.#selected = [...this.#selected, control.id];
    this.#changed();
    return () => {
      this.#controls = this.#controls.filter((other) => other !== control);
      this.#defaults = this.#defaults.filter((id) => id !== control.id);
      this.#selected = this.#selected.filter((id) => id !== control.id);
      this.#changed();
    };
  }

  /** What was chosen stays chosen, and counts again when the control does. */
  disableControl(id: string, isDisabled: boolean): void {
    const control = this.#controls.find((one) => one.id === id);
    if (!control || control.isDisabled === isDisabled) return;
    control.isDisabled = isDisabled;
    this.#changed();
  }

  /** What the person chose, cleared or typed. It ends a skip in any case. */
  answer(id: string, isOn: boolean): void {
    this.#isSkipped = false;
    this.#put(id, isOn);
    this.#changed();
  }

  /** Follows an answer that the caller holds. */
  follow(id: string, isOn: boolean): void {
    if (isOn === this.isSelected(id)) return;
    if (isOn) this.#isSkipped = false;
    this.#put(id, isOn);
    this.#changed();
  }

  skip(): void {
    if (this.#settings.required) return;
    this.#selected = [];
    this.#isSkipped = true;
    this.#changed();
  }

  reset(): void {
    this.#selected = this.#settings.multiple ? [...this.#defaults] : this.#defaults.slice(0, 1);
    this.#isSkipped = false;
    this.#isAttempted = false;
    this.#resets++;
    // The platform resets the fields only after this, but whether a text is an answer shows at once.
    for (const { element, value } of this.#controls) if (value === undefined) element.value = element.defaultValue;
    this.#changed();
  }

  /** Answers whether the item may be left; if not, it shows why. */
  validate(asksPlatform: boolean): boolean {
    this.#isAttempted = true;
    this.#changed();
    if (!this.isValid) return false;
    const failing =
      asksPlatform && this.controls.find(({ id, element }) => this.isSelected(id) && !element.checkValidity());
    if (!failing) return true;
    failing.element.focus();
    failing.element.reportValidity();
    return false;
  }

  focus(): void {
    this.#element?.focus();
  }

  /** Focuses the answer that keeps the person here. */
  focusInvalid(): void {
    const text = this.controls.find(({ id, value }) => value === undefined && this.isSelected(id));
    const field = this.#element?.querySelector<HTMLElement>(':is(input:not([type=hidden]), textarea):enabled');
    (text?.element ?? field ?? this.#element)?.focus();
  }

  /** Moves between the answers with the arrow keys, where the platform does not do so itself. */
  moveFocus(target: Element, step: 1 | -1): boolean {
    const { controls } = this;
    const from = controls.findIndex(({ element }) => element === target);
    const control = controls[from];
    if (control ? control.value === undefined && !isBlankText(control.element) : target !== this.#element) return false;
    const entry = controls.find(({ id }) => this.isSelected(id)) ?? controls.at(step > 0 ? 0 : -1);
    const next = control ? controls.at((from + step) % controls.length) : entry;
    if (!next || next.element === target || (isRadio(target) && isRadio(next.element))) return false;
    next.element.focus();
    if (isRadio(next.element)) next.element.click();
    return true;
  }

  #put(id: string, isOn: boolean): void {
    const others = this.#settings.multiple || !isOn ? this.#selected.filter((other) => other !== id) : [];
    this.#selected = isOn ? [...others, id] : others;
  }

  get #isLeftOut(): boolean {
    return this.#isSkipped && !this.#settings.required;
  }
}
