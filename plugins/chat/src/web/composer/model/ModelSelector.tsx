/*
 * Offers the parts from which a model selector is put together: a root with the state, a text for
 * the trigger, the popup, the search, the list, its items and a choice of effort. The root puts
 * value, effort and open state into a context, and the other parts that need them read them there,
 * so those throw when used outside a root. An item writes the chosen id and closes the popup, and
 * the root then derives the model, its effort options and the effort in force. With `embedded` the
 * same parts work without a popup of their own.
 */
import {
  Command,
  CommandInput,
  CommandItem,
  CommandList,
  Popover,
  PopoverContent,
  Select,
  SelectContent,
  SelectGroup,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from '@vorn/ui';
import { type ComponentProps, createContext, type KeyboardEvent, type ReactNode, useContext, useMemo } from 'react';
import { type EffortOption, effortOptions, pickEffort } from '../../selection/efforts';
import { useObservedPopupSide } from '../useObservedPopupSide';
import { useControllableValue } from './useControllableValue';

export interface ModelSelectorEntry {
  id: string;
  name: string;
  icon?: ReactNode;
  description?: string;
  /** More words under which it is found. */
  keywords?: readonly string[];
  /**
   * The item is still listed, but is passed on to the command list as disabled.
   */
  disabled?: boolean;
  /** True stands for the usual ones. */
  efforts?: readonly EffortOption[] | true;
}

/**
 * Made once, so that each model with `efforts: true` yields the same array and the root's memo is
 * not upset by it.
 */
export const defaultEffortOptions = effortOptions(['low', 'medium', 'high']);

/**
 * The empty default lets the root pass an undefined selected model. That, like a model without
 * `efforts`, gives an empty list, and so no effort in the trigger and no effort choice.
 */
export const resolveEffortOptions = ({ efforts }: Pick<ModelSelectorEntry, 'efforts'> = {}): readonly EffortOption[] =>
  efforts === true ? defaultEffortOptions : (efforts ?? []);

interface ModelSelectorState {
  models: readonly ModelSelectorEntry[];
  value: string | undefined;
  setValue(id: string): void;
  selectedModel: ModelSelectorEntry | undefined;
  efforts: readonly EffortOption[];
  effort: string | undefined;
  setEffort(id: string): void;
  setOpen(isOpen: boolean): void;
  embedded: boolean;
}

/**
 * Has no usable default on purpose: undefined is how `useModelSelector` tells that there is no
 * root above.
 */
const SelectorContext = createContext<ModelSelectorState | undefined>(undefined);

function useModelSelector(): ModelSelectorState {
  const state = useContext(SelectorContext);
  if (!state) throw new Error('ModelSelector sub-components must be used within ModelSelector.Root');
  return state;
}

interface RootProps {
  models: readonly ModelSelectorEntry[];
  value?: string | undefined;
  defaultValue?: string;
  onValueChange?: (id: string) => void;
  effort?: string | undefined;
  defaultEffort?: string;
  onEffortChange?: (id: string) => void;
  open?: boolean;
  defaultOpen?: boolean;
  onOpenChange?: (isOpen: boolean) => void;
  /** Whoever shows the selector owns its popup. */
  embedded?: boolean;
  children: ReactNode;
}

/** Holds what all parts of one selector share. Each value is the caller's when given, else the selector's own. */
export function ModelSelectorRoot({ models, embedded = false, children, ...props }: RootProps) {
  // Without a value or a default the first model is selected; with an empty list the value stays
  // undefined.
  const [value, setValue] = useControllableValue(props.value, props.defaultValue ?? models[0]?.id, props.onValueChange);
  // This is the wish, not the effort in force. Choosing another model does not write it;
  // `pickEffort` weighs it anew against what the selected model offers.
  const [wantedEffort, setEffort] = useControllableValue(props.effort, props.defaultEffort, props.onEffortChange);
  const [isOpen = false, setOpen] = useControllableValue(props.open, props.defaultOpen ?? false, props.onOpenChange);
  // An id that is not among `models` leaves this undefined, and then the trigger shows its
  // placeholder and no effort is offered.
  const selectedModel = models.find(({ id }) => id === value);
  const efforts = resolveEffortOptions(selectedModel);
  const effort = pickEffort(efforts, wantedEffort);
  // A fresh object on each render would make every part that reads the context render again, even
  // when nothing in it has changed.
  const state = useMemo(
    () => ({ models, value, setValue, selectedModel, efforts, effort, setEffort, setOpen, embedded }),
    [models, value, setValue, selectedModel, efforts, effort, setEffort, setOpen, embedded],
  );
  return (
    <SelectorContext value={state}>
      {embedded ? (
        children
      ) : (
        <Popover open={isOpen} onOpenChange={setOpen}>
          {children}
        </Popover>
      )}
    </SelectorContext>
  );
}

interface ValueProps {
  placeholder?: string;
  showEffort?: boolean;
}

/** What the trigger says. */
export function ModelSelectorValue({ placeholder = 'Select model', showEffort = true }: ValueProps) {
  const { selectedModel, efforts, effort } = useModelSelector();
  // Turns the id into its display name, such as `medium` into `Med`. No match gives undefined, and
  // the effort is then left out of the trigger.
  const effortName = efforts.find(({ id }) => id === effort)?.name;
  return (
    <span
      data-slot="model-selector-value"
      data-model-selected={selectedModel !== undefined}
      className="flex min-w-0 items-center gap-1.5"
    >
      {selectedModel ? (
        <>
          {selectedModel.icon}
          <span data-slot="model-selector-name" title={selectedModel.name} className="truncate @max-[13rem]:hidden">
            {selectedModel.name}
          </span>
          {showEffort && effortName && (
            <span data-slot="model-selector-effort" className="text-muted-foreground @max-[20rem]:hidden">
              {effortName}
            </span>
          )}
        </>
      ) : (
        <span className="text-muted-foreground">{placeholder}</span>
      )}
    </span>
  );
}

type PopupPlace = Pick<ComponentProps<typeof PopoverContent>, 'align' | 'side' | 'sideOffset' | 'initialFocus'>;

/** The popup: the list with its search, beginning at the selected model. */
export function ModelSelectorContent({
  align = 'start',
  side = 'bottom',
  sideOffset = 8,
  initialFocus,
  ...props
}: PopupPlace & Omit<ComponentProps<typeof Command>, 'label'>) {
  const { value, embedded } = useModelSelector();
  // The wanted `side` holds until a side has been observed; from then on the observed one is
  // passed to the popup in its place.
  const [placedSide, setPopup] = useObservedPopupSide();
  // Items are known to the list by model id, so the selected id serves as the starting highlight.
  // It is spread in only when there is one, and before `props`, so a caller can begin elsewhere.
  const list = (
    <Command
      data-slot="model-selector-content"
      label="Search models"
      {...(value !== undefined && { defaultValue: value })}
      {...props}
      className="w-96 max-w-full"
    />
  );
  // The surrounding popup then belongs to the caller, and a second one inside it would be wrong.
  // Placement props such as `side` and `align` have no effect here.
  if (embedded) return list;
  return (
    <PopoverContent
      ref={setPopup}
      aria-label="Models"
      side={placedSide ?? side}
      {...{ align, sideOffset, initialFocus }}
      className="w-auto max-w-(--available-width) gap-0 p-0"
    >
      {list}
    </PopoverContent>
  );
}

export const ModelSelectorSearch = (props: ComponentProps<typeof CommandInput>) => (
  <CommandInput data-slot="model-selector-search" placeholder="Search models" {...props} />
);

export const ModelSelectorList = (props: ComponentProps<typeof CommandList>) => (
  <CommandList data-slot="model-selector-list" {...props} />
);

/**
 * `value` is taken away because the item sets it from `model.id`, and `onSelect` is replaced by
 * one without arguments that runs after the item's own work.
 */
interface ItemProps extends Omit<ComponentProps<typeof CommandItem>, 'onSelect' | 'value'> {
  model: ModelSelectorEntry;
  onSelect?: () => void;
  showCheck?: boolean;
}

/**
 * The list matches by id, so two models with the same name stay apart. The name has to be among
 * the keywords for that reason, or typing it would depend on the id looking alike.
 */
export function ModelSelectorItem({ model, onSelect, showCheck = true, ...props }: ItemProps) {
  const { value, setValue, setOpen } = useModelSelector();
  // The order counts for callers: the value is set and closing is asked for before their
  // `onSelect` runs.
  const select = () => {
    setValue(model.id);
    setOpen(false);
    onSelect?.();
  };
  return (
    <CommandItem
      data-slot="model-selector-item"
      value={model.id}
      keywords={[model.name, ...(model.keywords ?? [])]}
      disabled={model.disabled ?? false}
      data-checked={showCheck && model.id === value}
      onSelect={select}
      {...props}
    />
  );
}

/**
 * Keys with which the list moves its highlight. Pressed in the effort choice they must not reach
 * the list around it.
 */
const ROW_KEYS = ['ArrowUp', 'ArrowDown', 'Home', 'End'];

/** Chooses how hard the selected model thinks; nothing where it offers no choice. */
export function ModelSelectorEffort({ label = 'Effort', ...props }: { label?: ReactNode } & ComponentProps<'div'>) {
  const { efforts, effort, setEffort } = useModelSelector();
  // The first option also serves as the shown value when no effort is in force, so the select has
  // a value in any case. An empty id from the select is ignored and never stored.
  const [first] = efforts;
  if (!first) return null;
  // Other keys still go up, Escape among them. As `props` are spread after it, an `onKeyDown` from
  // the caller takes the place of this handler.
  const keepFromList = (event: KeyboardEvent) => {
    if (ROW_KEYS.includes(event.key)) event.stopPropagation();
  };
  return (
    <div
      data-slot="model-selector-effort"
      onKeyDown={keepFromList}
      {...props}
      className="flex items-center justify-between border-t border-border-subtle py-1 pr-1 pl-3 text-sm"
    >
      {label}
      <Select
        modal={false}
        items={efforts.map(({ id, name }) => ({ value: id, label: name }))}
        value={effort ?? first.id}
        onValueChange={(id) => id && setEffort(id)}
      >
        <SelectTrigger
          size="sm"
          data-qa-id="model-selector-effort-select"
          aria-label={typeof label === 'string' ? label : 'Reasoning effort'}
          className="border-transparent bg-transparent"
        >
          <SelectValue />
        </SelectTrigger>
        <SelectContent side="top" align="end">
          <SelectGroup>
            {efforts.map(({ id, name }) => (
              <SelectItem key={id} value={id}>
                {name}
              </SelectItem>
            ))}
          </SelectGroup>
        </SelectContent>
      </Select>
    </div>
  );
}
