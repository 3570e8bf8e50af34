/*
 * Shows buttons, text inputs and choice controls side by side in their states. Looks that normally
 * need a pointer or the keyboard are put on with classes from the forced states, so that several
 * can be seen at once, while disabled and invalid are set through real props. Most controls keep
 * their own state from a default value. The text size slider and the accent picker are instead
 * driven by state held here.
 */
import { ArrowUp, ChevronDown, GitCommitHorizontal, Plus, Search } from 'lucide-react';
import { Fragment, useState } from 'react';
import { AccentColorPicker } from '../color/AccentColorPicker';
import { Button } from '../button/Button';
import { Kbd } from '../display/Kbd';
import { Spinner } from '../display/Spinner';
import { Checkbox } from '../forms/Checkbox';
import { Field, FieldDescription, FieldError, FieldLabel } from '../forms/Field';
import { Input, Textarea } from '../forms/Input';
import { InputGroup, InputGroupAddon, InputGroupInput } from '../forms/InputGroup';
import { RadioGroup, RadioGroupItem } from '../forms/RadioGroup';
import { Slider } from '../forms/Slider';
import { Switch } from '../forms/Switch';
import { ToggleGroup, ToggleGroupItem } from '../forms/ToggleGroup';
import { ButtonGroup } from '../layout/ButtonGroup';
import {
  Combobox,
  ComboboxContent,
  ComboboxEmpty,
  ComboboxInput,
  ComboboxItem,
  ComboboxList,
} from '../popups/Combobox';
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '../popups/Select';
import { appAccents } from '../themes';
import { forced } from './forcedStates';
import { Caption, Line, Section } from './Sheet';

/**
 * These are the rows of the button table. The link variant is not among them and appears once
 * below the table.
 */
const variants = ['default', 'outline', 'secondary', 'ghost', 'destructive'] as const;
/**
 * Pairs of a state name and the class that forces it, drawn in this order. The table has six
 * columns: the caption takes the first and the disabled button the last. The pairs therefore have
 * to be four, in the order rest, hover, pressed, focus, or the buttons slip out from under their
 * headings.
 */
const states = Object.entries(forced);

/**
 * On narrow windows the table becomes a wrapping row: the headings are hidden and each variant
 * caption takes a full line above its buttons. The empty first span fills the corner above the
 * captions and goes away with the headings. Buttons that hold just an icon have an aria-label, as
 * nothing else would name them.
 */
export const Buttons = () => (
  <Section title="Buttons">
    <div className="flex flex-wrap items-center gap-x-3 gap-y-2.5 sm:grid sm:grid-cols-[minmax(84px,auto)_repeat(5,auto)] sm:justify-items-start">
      <span className="max-sm:hidden" />
      {['Rest', 'Hover', 'Pressed', 'Focus', 'Disabled'].map((state) => (
        <span key={state} className="max-sm:hidden">
          <Caption>{state}</Caption>
        </span>
      ))}
      {variants.map((variant) => (
        <Fragment key={variant}>
          <span className="max-sm:w-full">
            <Caption>{variant}</Caption>
          </span>
          {states.map(([state, className]) => (
            <Button key={state} variant={variant} className={className}>
              Button
            </Button>
          ))}
          <Button variant={variant} disabled>
            Button
          </Button>
        </Fragment>
      ))}
    </div>
    <Line>
      <Button>Default</Button>
      <Button size="sm">Small</Button>
      <Button size="xs">Extra small</Button>
      {(['icon', 'icon-sm', 'icon-xs'] as const).map((size) => (
        <Button key={size} variant="outline" size={size} aria-label="Add">
          <Plus />
        </Button>
      ))}
      <Button variant="link">Text link</Button>
      <Button
        size="icon-sm"
        aria-label="Send message"
        className="rounded-full bg-primary-brand text-primary-brand-foreground hover:bg-primary-brand-hover"
      >
        <ArrowUp />
      </Button>
    </Line>
    <Line>
      <Button disabled>
        <Spinner data-icon="inline-start" />
        Saving…
      </Button>
      <ButtonGroup>
        <Button variant="outline">
          <GitCommitHorizontal data-icon="inline-start" />
          Commit
        </Button>
        <Button variant="outline" size="icon" aria-label="Options">
          <ChevronDown className="size-3.5" />
        </Button>
      </ButtonGroup>
      <ToggleGroup variant="outline" spacing={0} defaultValue={['unified']} aria-label="View">
        <ToggleGroupItem value="unified">Unified</ToggleGroupItem>
        <ToggleGroupItem value="split">Split</ToggleGroupItem>
      </ToggleGroup>
    </Line>
  </Section>
);

/**
 * Maps each stored value to its label. The select gets the whole map, to find the label of the
 * chosen value, and the entries below become its options in the order written here.
 */
const permissions = { ask: 'Ask before running', allow: 'Allow everything', deny: 'Only read' };
/**
 * Each string serves as key, value and visible text of its option, so no name may occur twice.
 */
const branches = ['main', 'vorn/settings-schema', 'vorn/login-test'];

/**
 * The columns are at least 200 pixels wide and share what is left: three need 632 pixels with
 * their two gaps of 16. Each label finds its input by id, so these ids must stay unique on the
 * whole page. The second field only looks focused, through a class. For the port, the field and
 * the input are each marked invalid, since the two marks sit on different elements. The combobox
 * list takes a function, which draws one branch.
 */
export const Inputs = () => (
  <Section title="Inputs">
    <div className="grid grid-cols-[repeat(auto-fit,minmax(200px,1fr))] items-start gap-4">
      <Field>
        <FieldLabel htmlFor="empty">Name</FieldLabel>
        <Input id="empty" placeholder="Workspace name" />
      </Field>
      <Field>
        <FieldLabel htmlFor="filled">Name</FieldLabel>
        <Input id="filled" defaultValue="atlas-api" className={forced.focus} />
      </Field>
      <Field data-invalid>
        <FieldLabel htmlFor="invalid">Port</FieldLabel>
        <Input id="invalid" defaultValue="9350" aria-invalid />
        <FieldError>Port 9350 is already in use. Choose another port.</FieldError>
      </Field>
      <Field>
        <FieldLabel htmlFor="disabled">Folder</FieldLabel>
        <Input id="disabled" defaultValue="~/code/atlas-api" disabled />
        <FieldDescription>Fixed while a session is open.</FieldDescription>
      </Field>
      <InputGroup>
        <InputGroupAddon>
          <Search />
        </InputGroupAddon>
        <InputGroupInput placeholder="Search branches" aria-label="Search branches" />
        <InputGroupAddon align="inline-end">
          <Kbd>/</Kbd>
        </InputGroupAddon>
      </InputGroup>
      <Select items={permissions} defaultValue="ask">
        <SelectTrigger aria-label="Permissions" className="w-full">
          <SelectValue />
        </SelectTrigger>
        <SelectContent>
          {Object.entries(permissions).map(([value, label]) => (
            <SelectItem key={value} value={value}>
              {label}
            </SelectItem>
          ))}
        </SelectContent>
      </Select>
      <Combobox items={branches}>
        <ComboboxInput placeholder="Choose a branch" aria-label="Branch" />
        <ComboboxContent>
          <ComboboxEmpty>No branches</ComboboxEmpty>
          <ComboboxList>
            {(branch: string) => (
              <ComboboxItem key={branch} value={branch}>
                {branch}
              </ComboboxItem>
            )}
          </ComboboxList>
        </ComboboxContent>
      </Combobox>
      <Textarea aria-label="Notes" placeholder="Notes" />
    </div>
  </Section>
);

/**
 * One entry for each column after the caption, in the order of the headings Off, On, Focus,
 * Disabled. The first property is taken out wherever the list is used, because a check box and a
 * switch want it as a default and a radio group wants a selected value. The rest is spread onto
 * the control as it is.
 */
const choiceStates = [
  { checked: false },
  { checked: true },
  { checked: true, className: forced.focus },
  { checked: true, disabled: true },
] as const;

/**
 * Five columns hold a caption and four states, so a new state needs a new heading and a wider grid
 * too. Each radio button has a group of its own, because in a shared group at most one could be
 * selected. The index can serve as key as the list never changes.
 */
export function Choices() {
  // The slider and the text beside it both read this number, so they cannot disagree. It starts at
  // 14, inside the slider's range of 12 to 18.
  const [size, setSize] = useState(14);
  // Holds either the id of a swatch or a colour that starts with "#". The picker gets a custom
  // colour only in the second case: "blue" gives undefined, while "#3366ff" is passed on as it is.
  const [accent, setAccent] = useState('blue');
  return (
    <Section title="Choices">
      <div className="grid grid-cols-[repeat(5,auto)] items-center justify-start gap-x-6 gap-y-3.5">
        <span />
        {['Off', 'On', 'Focus', 'Disabled'].map((state) => (
          <Caption key={state}>{state}</Caption>
        ))}
        <Caption>checkbox</Caption>
        {choiceStates.map(({ checked, ...state }, index) => (
          <Checkbox key={index} aria-label="Checkbox" defaultChecked={checked} {...state} />
        ))}
        <Caption>radio</Caption>
        {choiceStates.map(({ checked, ...state }, index) => (
          <RadioGroup key={index} aria-label="Radio" defaultValue={checked ? 'on' : ''}>
            <RadioGroupItem value="on" aria-label="Radio" {...state} />
          </RadioGroup>
        ))}
        <Caption>switch</Caption>
        {choiceStates.map(({ checked, ...state }, index) => (
          <Switch key={index} aria-label="Switch" defaultChecked={checked} {...state} />
        ))}
      </div>
      <Line>
        <Slider
          aria-label="Text size"
          min={12}
          max={18}
          value={size}
          onValueChange={(value) => setSize(value)}
          className="w-45"
        />
        <span className="text-muted-foreground tabular-nums">{size}px</span>
        <Switch size="sm" aria-label="Small switch" defaultChecked />
      </Line>
      <AccentColorPicker
        aria-label="Accent color"
        swatches={appAccents.map(({ id, name, light }) => ({ value: id, label: name, color: light?.color }))}
        value={accent}
        onValueChange={setAccent}
        custom={{ color: accent.startsWith('#') ? accent : undefined }}
      />
    </Section>
  );
}
