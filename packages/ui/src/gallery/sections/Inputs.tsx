/*
 * Renders sample form controls side by side in fixed states: empty, focused, invalid, disabled,
 * and with an icon or key hint attached. The plain inputs are uncontrolled, so the browser holds
 * whatever is typed into them. The search box and the select get a constant value and an empty
 * change handler instead, so this code keeps no state.
 */
import { Search } from 'lucide-react';
import { Kbd } from '../../display/Kbd';
import { Field, FieldDescription, FieldError, FieldLabel } from '../../forms/Field';
import { Input } from '../../forms/Input';
import { SearchBox } from '../../forms/SearchBox';
import { InputGroup, InputGroupAddon, InputGroupInput } from '../../forms/InputGroup';
import { LabelledSelect } from '../../popups/Select';
import { forced } from '../forcedStates';
import { Section } from '../Sheet';

/**
 * Maps each value to the label shown for it. The select below passes value="ask", which has to be
 * one of these keys to read "Ask before running".
 */
const permissions = { ask: 'Ask before running', allow: 'Allow everything', deny: 'Only read' };

/**
 * The htmlFor of each label repeats the id of its input, so these ids must stay unique on the
 * page. Controls without a FieldLabel get their name from aria-label or label.
 */
export const Inputs = () => (
  <Section title="Inputs">
    <div className="grid grid-cols-[repeat(auto-fit,minmax(min(100%,18em),1fr))] items-start gap-4">
      <Field>
        <FieldLabel htmlFor="empty">Name</FieldLabel>
        <Input id="empty" placeholder="Workspace name" />
      </Field>
      <Field>
        <FieldLabel htmlFor="filled">Name</FieldLabel>
        <Input id="filled" defaultValue="atlas-api" className={forced.focus} />
      </Field>
      <Field>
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
      <SearchBox label="Search packages" value="" onChange={() => {}} />
      <LabelledSelect
        aria-label="Permissions"
        className="w-full"
        labels={permissions}
        value="ask"
        onValueChange={() => {}}
      />
    </div>
  </Section>
);
