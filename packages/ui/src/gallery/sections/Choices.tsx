/*
 * Shows checkboxes, radios and switches in the same set of states, followed by sliders, toggles
 * and the accent picker. The table's controls get only starting values and then keep their own
 * state. The text size slider and the accent picker are instead driven by the two state values of
 * the component, so a change goes through the setter before it is seen.
 */
import { useState } from 'react';
import { AccentColorPicker } from '../../color/AccentColorPicker';
import { Checkbox } from '../../forms/Checkbox';
import { RadioGroup, RadioGroupItem } from '../../forms/RadioGroup';
import { Slider } from '../../forms/Slider';
import { Switch } from '../../forms/Switch';
import { Toggle } from '../../forms/Toggle';
import { ToggleGroup, ToggleGroupItem } from '../../forms/ToggleGroup';
import { appAccents } from '../../themes';
import { forced } from '../forcedStates';
import { Caption, Line, Section } from '../Sheet';

/**
 * One entry for each of the columns Off, On, Focus and Disabled, in that order. `checked` is taken
 * out before the rest is spread, because it is passed on as a default: checkbox and switch get
 * `defaultChecked`, while a radio's group gets a default value, `on` being the value of its only
 * item.
 */
const choiceStates = [
  { checked: false },
  { checked: true },
  { checked: true, className: forced.focus },
  { checked: true, disabled: true },
] as const;

/**
 * The fifth column has no heading and holds what differs by row: an indeterminate checkbox, an
 * invalid radio, a small switch. A row thus needs six cells, or the following ones shift.
 */
export function Choices() {
  const [size, setSize] = useState(14);
  // Either the id of an entry in `appAccents` or a custom color that starts with `#`. With `blue`
  // the picker gets no custom color; with `#ff8800` that string is both its value and its custom
  // color.
  const [accent, setAccent] = useState('blue');
  return (
    <Section title="Choices">
      <div className="grid grid-cols-[minmax(84px,auto)_repeat(5,auto)] items-center justify-start gap-x-3 gap-y-3.5 sm:grid-cols-[minmax(84px,auto)_repeat(5,minmax(56px,auto))]">
        <span />
        {['Off', 'On', 'Focus', 'Disabled', ''].map((state) => (
          <Caption key={state}>{state}</Caption>
        ))}
        <Caption>checkbox</Caption>
        {choiceStates.map(({ checked, ...state }, index) => (
          <Checkbox key={index} aria-label="Checkbox" defaultChecked={checked} {...state} />
        ))}
        <Checkbox aria-label="Some of them" indeterminate />
        <Caption>radio</Caption>
        {choiceStates.map(({ checked, ...state }, index) => (
          <RadioGroup key={index} aria-label="Radio" defaultValue={checked ? 'on' : ''}>
            <RadioGroupItem value="on" aria-label="Radio" {...state} />
          </RadioGroup>
        ))}
        <RadioGroup aria-label="Invalid radio">
          <RadioGroupItem value="on" aria-label="Invalid radio" aria-invalid />
        </RadioGroup>
        <Caption>switch</Caption>
        {choiceStates.map(({ checked, ...state }, index) => (
          <Switch key={index} aria-label="Switch" defaultChecked={checked} {...state} />
        ))}
        <Switch size="sm" aria-label="Small switch" defaultChecked />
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
        <Slider aria-label="Range" defaultValue={[25, 75]} className="w-45" />
        <Slider aria-label="Fixed size" defaultValue={40} disabled className="w-24" />
      </Line>
      <Line>
        <Toggle aria-label="Small bold" size="sm" defaultPressed>
          Aa
        </Toggle>
        <Toggle defaultPressed>Pressed</Toggle>
        <Toggle variant="outline">Outline</Toggle>
        <Toggle variant="outline" size="lg">
          Large
        </Toggle>
        <Toggle disabled>Disabled</Toggle>
        <ToggleGroup orientation="vertical" variant="outline" size="sm" spacing={0} defaultValue={['left']}>
          <ToggleGroupItem value="left">Left</ToggleGroupItem>
          <ToggleGroupItem value="right">Right</ToggleGroupItem>
        </ToggleGroup>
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
