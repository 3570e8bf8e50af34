/*
 * Draws a form that asks its questions one at a time, as parts that find each other through React
 * context. Root keeps one QuestionnaireState, each Item registers a QuestionnaireItemState there,
 * and choices and text inputs add themselves to their item as controls. These objects are changed
 * in place; every change raises the questionnaire's version, and the parts subscribed to it are
 * drawn again and read the current status, order and shortcuts. After its own drawing Root calls
 * settle, which does the focusing or submitting that had to wait for the screen.
 */
import {
  type ChangeEvent,
  createContext,
  type FormEvent,
  type ReactNode,
  useContext,
  useId,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react';
import { callerFirst, type QuestionnairePartProps as PartProps, usePart } from './parts';
import { type ItemStatus, QuestionnaireItemState } from './QuestionnaireItemState';
import { handleQuestionnaireKey } from './questionnaireKeys';
import { type QuestionnaireSettings, QuestionnaireState } from './QuestionnaireState';

const RootContext = createContext<QuestionnaireState | undefined>(undefined);

interface ItemContextValue {
  /**
   * The key of the item in the questionnaire, and the form name that its inputs take.
   */
  name: string;
  item: QuestionnaireItemState;
  /** Adds the id of a text that belongs to the item, and answers how to remove it. */
  describe(kind: 'description' | 'error', id: string): () => void;
}
const ItemContext = createContext<ItemContextValue | undefined>(undefined);

function useInside<Value>(value: Value | undefined, part: string, container: string): Value {
  if (!value) throw new Error(`Questionnaire.${part} must be used within a Questionnaire.${container} component.`);
  return value;
}

/** The questionnaire around a part, which is drawn again with each change. */
function useQuestionnaire(part: string): QuestionnaireState {
  const questionnaire = useInside(useContext(RootContext), part, 'Root');
  // The context holds the same object throughout, so context alone would never draw the part
  // again. The version number does.
  useSyncExternalStore(questionnaire.subscribe, questionnaire.getVersion);
  return questionnaire;
}

/**
 * Subscribes to the whole questionnaire, because an item reports its changes through
 * questionnaire.changed and has no listeners of its own.
 */
function useItem(part: string): ItemContextValue {
  useQuestionnaire(part);
  return useInside(useContext(ItemContext), part, 'Item');
}

export type QuestionnaireRootProps = PartProps<'form'> & Partial<QuestionnaireSettings>;

/** Asks its items one at a time. The answers are the fields of its form, named by their items. */
function Root(props: QuestionnaireRootProps) {
  // With noValidate on, the platform does not hold back a submit, and items ask only whether they
  // have an answer. Turned off, they also ask checkValidity of the selected fields.
  const { items, item, defaultItem, onItemChange, noValidate = true, shortcuts, ...rest } = props;
  const { onSubmit, onReset, onKeyDown, children, render: _render, ...form } = rest;
  const settings = { items, item, defaultItem, onItemChange, noValidate, shortcuts };
  // Made once for each mounted Root. Later settings reach it through configure.
  const [questionnaire] = useState(() => new QuestionnaireState(settings));
  useSyncExternalStore(questionnaire.subscribe, questionnaire.getVersion);
  // Runs while drawing, so that the parts below read the new settings in the same pass. It must
  // not notify listeners, and configure does not.
  questionnaire.configure(settings);
  // Has no dependency list on purpose: pending work may become possible after any drawing. React
  // runs the layout effects of children first, so the items drawn with Root are registered by
  // then.
  useLayoutEffect(() => questionnaire.settle());

  // The caller's onSubmit hears only of a submit in which the items passed. Otherwise validateAll
  // has already turned to the first item that failed.
  const submit = (event: FormEvent<HTMLFormElement>) => {
    if (questionnaire.validateAll()) onSubmit?.(event as never);
    else event.preventDefault();
  };
  const element = usePart(
    'form',
    form,
    questionnaire.progress,
    {
      noValidate,
      'data-shortcuts': shortcuts,
      onSubmit: submit,
      onReset: callerFirst(onReset, () => questionnaire.reset()),
      onKeyDown: callerFirst(onKeyDown, (event) => handleQuestionnaireKey(event, questionnaire)),
      children,
    },
    questionnaire.attach,
  );
  return <RootContext value={questionnaire}>{element}</RootContext>;
}

function Progress({ children, ...props }: PartProps<'div'>) {
  const { progress } = useQuestionnaire('Progress');
  const { current, total } = progress;
  // For the second of five items this is "Question 2 of 5". Without items there is no text, and
  // the value attributes are left out too.
  const text = total > 0 ? `Question ${current} of ${total}` : undefined;
  return usePart('div', props, progress, {
    role: 'progressbar',
    'aria-label': 'Questionnaire progress',
    'aria-live': 'polite',
    ...(text !== undefined && {
      'aria-valuemin': 1,
      'aria-valuemax': total,
      'aria-valuenow': current,
      'aria-valuetext': text,
    }),
    children: children ?? text,
  });
}

export interface QuestionnaireItemProps extends PartProps<'fieldset'> {
  name: string;
  required?: boolean;
  multiple?: boolean;
  invalid?: boolean;
  onStatusChange?: (status: ItemStatus) => void;
}

/**
 * Leaves out false, undefined and empty texts. When nothing remains it gives undefined, so that
 * the attribute is absent and not empty.
 */
const joined = (...texts: (string | false | undefined)[]) => texts.filter(Boolean).join(' ') || undefined;

function Item({
  name,
  required = false,
  multiple = false,
  disabled = false,
  invalid = false,
  ...props
}: QuestionnaireItemProps) {
  const { onStatusChange, 'aria-describedby': describedBy, 'aria-keyshortcuts': keys, children, ...rest } = props;
  const questionnaire = useQuestionnaire('Item');
  const [item] = useState(() => new QuestionnaireItemState(questionnaire.changed));
  // Ids of the descriptions and errors now drawn inside the item, in the order in which they were
  // added.
  const [texts, setTexts] = useState<readonly { kind: string; id: string }[]>([]);
  // Settings go in after drawing because configure notifies the subscribers. This effect stands
  // before addItem, so the questionnaire never sees a new item without its settings.
  useLayoutEffect(
    () => item.configure({ required, multiple, disabled, invalid }),
    [item, required, multiple, disabled, invalid],
  );
  // Items are kept by name, so names must be unique within a questionnaire. A changed name removes
  // the old entry and adds a new one.
  useLayoutEffect(() => questionnaire.addItem(name, item), [questionnaire, name, item]);

  const { status, isInvalid } = item;
  // The status last told to the caller. It starts as that of the first drawing, when no control
  // has been added yet, so an item with a default answer goes from unanswered to answered and the
  // caller is told.
  const toldStatus = useRef(status);
  useLayoutEffect(() => {
    if (toldStatus.current === status) return;
    // Noted before the call, so that a drawing caused by the callback does not tell the same
    // status twice.
    toldStatus.current = status;
    onStatusChange?.(status);
  });

  // Must stay the same object between drawings. A new describe would make each text remove and add
  // its id, which draws the item again, without end.
  const context = useMemo<ItemContextValue>(
    () => ({
      name,
      item,
      describe(kind, id) {
        const text = { kind, id };
        setTexts((before) => [...before, text]);
        // Compares the object and not the id, so one text leaving does not take away another with
        // an equal id.
        return () => setTexts((before) => before.filter((each) => each !== text));
      },
    }),
    [name, item],
  );
  const idsOf = (wanted: string) => texts.filter(({ kind }) => kind === wanted).map(({ id }) => id);
  const isActive = !disabled && questionnaire.activeName === name;
  const { first, last } = questionnaire.progress;
  const state = { active: isActive, disabled, invalid: isInvalid, multiple, required, status };
  // Items that are not active stay in the document, hidden and inert, so the form still sends
  // their answers. The tabIndex of -1 lets code focus the fieldset without making it a tab stop.
  // Error ids are named only while the item shows as invalid. An unanswered middle item with
  // choices announces Meta+Enter, Control+Enter, ArrowUp, ArrowDown and ArrowLeft; ArrowRight
  // joins once it is answered or skipped.
  const element = usePart(
    'fieldset',
    rest,
    state,
    {
      disabled,
      hidden: !isActive,
      inert: !isActive,
      tabIndex: -1,
      'aria-invalid': isInvalid || undefined,
      'aria-describedby': joined(...idsOf('description'), ...(isInvalid ? idsOf('error') : []), describedBy),
      'aria-keyshortcuts': joined(
        keys,
        isActive && 'Meta+Enter Control+Enter',
        isActive && item.controls.length > 0 && 'ArrowUp ArrowDown',
        isActive && !first && 'ArrowLeft',
        isActive && !last && status !== 'unanswered' && 'ArrowRight',
      ),
      children,
    },
    item.attach,
  );
  return <ItemContext value={context}>{element}</ItemContext>;
}

function Title(props: PartProps<'legend'>) {
  // Called only for its check that the title stands inside an item.
  useItem('Title');
  return usePart('legend', props, {});
}

/** Names the item's text for assistive technology. */
function useDescribingId(
  kind: 'description' | 'error',
  given: string | undefined,
  { describe }: ItemContextValue,
): string {
  const ownId = useId();
  // The caller's id wins, because it is the one the item has to refer to.
  const id = given ?? ownId;
  useLayoutEffect(() => describe(kind, id), [describe, kind, id]);
  return id;
}

function Description(props: PartProps<'p'>) {
  const id = useDescribingId('description', props.id, useItem('Description'));
  return usePart('p', props, {}, { id });
}

function Choices(props: PartProps<'div'>) {
  const { name, item } = useItem('Choices');
  const shortcuts = useQuestionnaire('Choices').shortcutsOf(name, item).size > 0;
  return usePart('div', props, { shortcuts });
}

/**
 * What Choice works out for the parts inside it: the props of the input, the key to show, and the
 * way for the input to hand back its element.
 */
interface ChoiceContextValue {
  state: Record<string, unknown>;
  shortcut: string | undefined;
  input: Record<string, unknown>;
  setElement: (element: HTMLInputElement | null) => void;
}
const ChoiceContext = createContext<ChoiceContextValue | undefined>(undefined);

/**
 * The label's own onChange is taken out of the type, since here it belongs to the input inside.
 */
export interface QuestionnaireChoiceProps extends Omit<PartProps<'label'>, 'onChange'> {
  value: string;
  checked?: boolean;
  defaultChecked?: boolean;
  disabled?: boolean;
  onChange?: (event: ChangeEvent<HTMLInputElement>) => void;
}

/** Makes a field one of the item's answers while it is on the screen. */
function useAnswerControl(
  element: HTMLInputElement | null,
  { value, isDisabled, isDefault }: { value?: string; isDisabled: boolean; isDefault: boolean },
): string {
  const { item } = useItem('Item');
  const id = useId();
  // Fixed at the first drawing: a later change of the default neither adds the control again nor
  // alters what a reset restores.
  const wasDefault = useRef(isDefault).current;
  const wasSelected = useRef(isDefault);
  useLayoutEffect(() => {
    // The element arrives through state, so a field is added one drawing after it first appears.
    // By then the item has its settings, and addControl can rely on multiple when several answers
    // are selected by default.
    if (!element) return undefined;
    // A control without a value is how the item recognises a free text. It starts enabled, and the
    // next effect corrects that.
    const control = { id, element, isDisabled: false, ...(value !== undefined && { value }) };
    const remove = item.addControl(control, { isDefault: wasDefault, isSelected: wasSelected.current });
    return () => {
      // A view that was only hidden for a while adds the field again, as the person left it.
      wasSelected.current = item.isSelected(id);
      remove();
    };
  }, [item, id, element, value, wasDefault]);
  // Has to come after the effect above. Element and value are dependencies because a change of
  // either adds a new control, which starts enabled again.
  useLayoutEffect(() => item.disableControl(id, isDisabled), [item, id, element, value, isDisabled]);
  return id;
}

/** The item follows an answer that the caller holds. */
function useControlledAnswer(id: string, isOn: boolean | undefined): void {
  const { item } = useItem('Item');
  const { resets } = item;
  // A reset puts the defaults back without changing isOn, so the count of resets makes the effect
  // run again and restore the caller's answer. A skip is no dependency, so an unchanged value from
  // the caller does not undo it.
  useLayoutEffect(() => {
    if (isOn !== undefined) item.follow(id, isOn);
  }, [item, id, isOn, resets]);
}

/** When the platform resets the form, it leaves what is shown. */
function keepThroughReset(element: HTMLInputElement | null, isChecked: boolean): void {
  if (element) element.defaultChecked = isChecked;
}

function Choice({
  value,
  checked,
  defaultChecked = false,
  disabled = false,
  onChange,
  ...props
}: QuestionnaireChoiceProps) {
  const { name, item } = useItem('Choice');
  const questionnaire = useQuestionnaire('Choice');
  const [element, setElement] = useState<HTMLInputElement | null>(null);
  const { multiple, required, disabled: isItemDisabled } = item.settings;
  const isDisabled = disabled || isItemDisabled;
  // Only the choice's own disabled goes in here. An item that is disabled leaves out all its
  // controls by itself.
  const id = useAnswerControl(element, { value, isDisabled: disabled, isDefault: checked ?? defaultChecked });
  useControlledAnswer(id, checked);

  const isSkipped = item.status === 'skipped';
  // After a skip the caller may still hold checked as true, yet the choice is shown unchecked.
  const isChecked = checked === undefined ? item.isSelected(id) : checked && !isSkipped;
  useLayoutEffect(() => keepThroughReset(element, isChecked), [element, isChecked]);
  const shortcut = questionnaire.shortcutsOf(name, item).get(id);
  const type = multiple ? 'checkbox' : 'radio';
  // With a free text in the item, a required radio would make the platform reject an answer typed
  // there. For checkboxes, required would demand that very box, so it is left off as well.
  const hasFreeText = item.controls.some((control) => control.value === undefined);
  const state = {
    checked: isChecked,
    unchecked: !isChecked,
    disabled: isDisabled,
    invalid: item.isInvalid,
    shortcut,
    type,
  };
  const change = (event: ChangeEvent<HTMLInputElement>) => {
    const isOn = event.currentTarget.checked;
    // A choice held by the caller is normally left to the caller, and the item follows the new
    // value. After a skip that is not enough: with checked held as true, a click turns the input
    // on, which is what the caller already holds, so nothing would change. The item is then told
    // directly, and the skip ends.
    if (checked === undefined || (isSkipped && isOn === checked)) item.answer(id, isOn);
  };
  const input = {
    id,
    type,
    value,
    name: isSkipped ? undefined : name,
    checked: isChecked,
    disabled: isDisabled,
    required: required && !multiple && !hasFreeText,
    'aria-invalid': item.isInvalid || undefined,
    'aria-keyshortcuts': joined(!isDisabled && shortcut, !isDisabled && isChecked && 'Enter'),
    onChange: callerFirst(onChange, change),
  };
  const label = usePart('label', props, state);
  // A new object with each drawing, which is what draws the parts inside again, as they do not
  // subscribe themselves.
  return <ChoiceContext value={{ state, shortcut, input, setElement }}>{label}</ChoiceContext>;
}

const useChoice = (part: string) => useInside(useContext(ChoiceContext), part, 'Choice');

function ChoiceInput(props: PartProps<'input'>) {
  const { state, input, setElement } = useChoice('ChoiceInput');
  return usePart('input', props, state, input, setElement as React.Ref<HTMLElement>);
}

function ChoiceLabel(props: PartProps<'span'>) {
  useChoice('ChoiceLabel');
  return usePart('span', props, {});
}

function ChoiceShortcut({ children, ...props }: PartProps<'span'>) {
  const { shortcut } = useChoice('ChoiceShortcut');
  // Hidden from assistive technology because the input announces the same key through
  // aria-keyshortcuts.
  const own = { 'aria-hidden': true, hidden: shortcut === undefined, children: children ?? shortcut };
  return usePart('span', props, { shortcut }, own);
}

export interface QuestionnaireInputProps extends Omit<PartProps<'input'>, 'value' | 'defaultValue'> {
  value?: string;
  defaultValue?: string;
}

/**
 * Spaces alone are no answer.
 */
const isFilledText = (text: string) => text.trim() !== '';

/** An answer in the person's own words. It counts while it holds words and no other answer took its place. */
function Input({
  value,
  defaultValue = '',
  disabled = false,
  onChange,
  type = 'text',
  ...props
}: QuestionnaireInputProps) {
  const { name, item } = useItem('Input');
  const [element, setElement] = useState<HTMLInputElement | null>(null);
  const isDefault = isFilledText(value ?? defaultValue);
  // No value is passed, which marks the control as a free text.
  const id = useAnswerControl(element, { isDisabled: disabled, isDefault });
  useControlledAnswer(id, value === undefined ? undefined : isFilledText(value));
  // The caller's text comes first, then what the field holds now, then the default while there is
  // no element yet. Filled is not the same as selected: the text stays in the field when a choice
  // takes its place.
  const isFilled = isFilledText(value ?? element?.value ?? defaultValue);
  const isSelected = item.isSelected(id);
  const isDisabled = disabled || item.settings.disabled;
  const change = (event: ChangeEvent<HTMLInputElement>) => {
    // Runs with each change of the text. In an item with a single answer the first word typed
    // replaces the choice, and emptying the field leaves the item unanswered.
    if (value === undefined) item.answer(id, isFilledText(event.currentTarget.value));
  };
  return usePart(
    'input',
    props,
    { filled: isFilled, empty: !isFilled, disabled: isDisabled, invalid: item.isInvalid },
    {
      id,
      type,
      ...(value === undefined ? { defaultValue } : { value }),
      // Outside the form it is neither sent nor checked.
      ...(isSelected ? { name } : { form: '' }),
      disabled: isDisabled,
      'aria-invalid': item.isInvalid || undefined,
      'aria-keyshortcuts': !isDisabled && isFilled && isSelected ? 'Enter' : undefined,
      onChange: callerFirst(onChange, change),
    },
    setElement as React.Ref<HTMLElement>,
  );
}

function ErrorText({ children, ...props }: PartProps<'p'>) {
  const context = useItem('Error');
  // The id is registered even while the error is hidden; the item decides when to refer to it.
  const id = useDescribingId('error', props.id, context);
  const { isInvalid, settings } = context.item;
  const text = settings.required ? 'Choose an answer to continue.' : 'Choose an answer or skip this question.';
  return usePart(
    'p',
    props,
    { invalid: isInvalid },
    { id, hidden: !isInvalid, role: isInvalid ? 'alert' : undefined, children: children ?? text },
  );
}

export type QuestionnaireButtonProps = PartProps<'button'>;

interface ButtonRole {
  part: string;
  label: string;
  type?: 'submit';
  /**
   * Only announced by the button, which does not listen for the key itself.
   */
  shortcut?: string;
  isVisible(questionnaire: QuestionnaireState): boolean;
  /**
   * Left out where the button's type already makes the platform act.
   */
  act?(questionnaire: QuestionnaireState): void;
}

/** A button that is there only where it leads somewhere. */
const navigationButton = ({ part, label, type, shortcut, isVisible, act }: ButtonRole) =>
  function NavigationButton({ disabled = false, onClick, tabIndex, children, ...props }: QuestionnaireButtonProps) {
    const questionnaire = useQuestionnaire(part);
    const visible = isVisible(questionnaire);
    const key = visible && !disabled ? shortcut : undefined;
    // A button that leads nowhere stays in the document but cannot be reached, and the caller's
    // tabIndex counts only while it is visible.
    return usePart(
      'button',
      props,
      { disabled, shortcut: key, status: questionnaire.activeStatus, visible, hidden: !visible },
      {
        type: type ?? 'button',
        disabled,
        'aria-keyshortcuts': key,
        ...(visible ? { tabIndex } : { hidden: true, inert: true, 'aria-hidden': true, tabIndex: -1 }),
        onClick: callerFirst(onClick, () => act?.(questionnaire)),
        children: (children ?? label) as ReactNode,
      },
    );
  };

export const Questionnaire = {
  Root,
  Progress,
  Item,
  Title,
  Description,
  Choices,
  Choice,
  ChoiceInput,
  ChoiceLabel,
  ChoiceShortcut,
  Input,
  Error: ErrorText,
  Previous: navigationButton({
    part: 'Previous',
    label: 'Previous',
    isVisible: ({ progress }) => progress.total > 1 && !progress.first,
    act: (questionnaire) => questionnaire.goBack(),
  }),
  Skip: navigationButton({
    part: 'Skip',
    label: 'Skip',
    // Compared with false because undefined means that it is not known yet, and then no skip is
    // offered.
    isVisible: ({ isActiveRequired }) => isActiveRequired === false,
    act: (questionnaire) => questionnaire.skip(),
  }),
  Next: navigationButton({
    part: 'Next',
    label: 'Next',
    shortcut: 'Enter',
    // Next and Submit both announce Enter, but are never visible together: one needs the last
    // item, the other any but the last. With a single item only Submit is left of the two.
    isVisible: ({ progress }) => progress.total > 1 && !progress.last,
    act: (questionnaire) => questionnaire.goOn(),
  }),
  Submit: navigationButton({
    part: 'Submit',
    label: 'Submit',
    type: 'submit',
    shortcut: 'Enter',
    isVisible: ({ progress }) => progress.last,
  }),
};
