/*
 * Shows form fields with their labels, hints and errors, and inputs joined with icons, buttons or
 * units. The two exported sections are independent of each other. All controls start from fixed
 * values, and no code here validates, submits or copies them.
 */
import { ArrowUp, Copy, Search } from 'lucide-react';
import { Checkbox } from '../../forms/Checkbox';
import {
  Field,
  FieldContent,
  FieldDescription,
  FieldError,
  FieldGroup,
  FieldLabel,
  FieldLegend,
  FieldSet,
} from '../../forms/Field';
import { Input, Textarea } from '../../forms/Input';
import {
  InputGroup,
  InputGroupAddon,
  InputGroupButton,
  InputGroupInput,
  InputGroupText,
  InputGroupTextarea,
} from '../../forms/InputGroup';
import { RadioGroup, RadioGroupItem } from '../../forms/RadioGroup';
import { Switch } from '../../forms/Switch';
import { Section } from '../Sheet';

/**
 * Two messages for one field, to show how several errors are listed. They are not computed from
 * the input, so its value of 80 is chosen to fit them: it lies below 1024.
 */
const portErrors = [{ message: 'Choose a port from 1024 to 65535.' }, { message: 'Port 80 needs more rights.' }];

/**
 * In the first set, `htmlFor` and `id` tie label and control together, so these ids must be unique
 * in the whole page. Disabled and invalid are given twice, as a data attribute on the field and as
 * a property of the control; neither is derived from the other here. In the second set the label
 * wraps the whole field and needs no id: title and description belong to the area that selects the
 * radio.
 */
export const Fields = () => (
  <Section title="Fields">
    <FieldSet>
      <FieldLegend>New worktree</FieldLegend>
      <FieldDescription>The agent works in a copy of its own.</FieldDescription>
      <FieldGroup>
        <Field orientation="responsive">
          <FieldContent>
            <FieldLabel htmlFor="branch">Branch</FieldLabel>
            <FieldDescription>Made from the latest commit.</FieldDescription>
          </FieldContent>
          <Input id="branch" defaultValue="vorn/login-test" />
        </Field>
        <Field orientation="horizontal">
          <Checkbox id="keep" defaultChecked />
          <FieldLabel htmlFor="keep">Keep it after the session</FieldLabel>
        </Field>
        <Field orientation="horizontal" data-disabled="true">
          <FieldLabel htmlFor="push">Push when done</FieldLabel>
          <Switch id="push" disabled />
        </Field>
        <Field data-invalid="true">
          <FieldLabel htmlFor="ports">Port</FieldLabel>
          <Input id="ports" defaultValue="80" aria-invalid />
          <FieldError errors={portErrors} />
        </Field>
      </FieldGroup>
    </FieldSet>
    <FieldSet>
      <FieldLegend variant="label">Where it runs</FieldLegend>
      <RadioGroup defaultValue="local" aria-label="Where it runs">
        {[
          ['local', 'On this computer', 'Files never leave it.'],
          ['cloud', 'In the cloud', 'Goes on while this computer sleeps.'],
        ].map(([value, title, text]) => (
          <FieldLabel key={value}>
            <Field orientation="horizontal">
              <FieldContent>
                <span>{title}</span>
                <FieldDescription>{text}</FieldDescription>
              </FieldContent>
              <RadioGroupItem value={value} />
            </Field>
          </FieldLabel>
        ))}
      </RadioGroup>
    </FieldSet>
  </Section>
);

/**
 * No visible labels here, so each input carries an `aria-label`, and so do the buttons that hold
 * only an icon. The address is read-only, which keeps it in the Tab order and lets its text be
 * selected; the disabled input is left out of that order. The counter "0 of 200" is fixed text and
 * does not follow the typing.
 */
export const InputGroups = () => (
  <Section title="Grouped inputs">
    <InputGroup>
      <InputGroupInput aria-label="Address" defaultValue="http://localhost:9350" readOnly />
      <InputGroupAddon align="inline-end">
        <InputGroupButton size="icon-xs" aria-label="Copy address">
          <Copy />
        </InputGroupButton>
      </InputGroupAddon>
    </InputGroup>
    <InputGroup variant="filled" size="sm">
      <InputGroupInput type="search" aria-label="Search files" placeholder="Search files" />
      <InputGroupAddon>
        <Search />
      </InputGroupAddon>
    </InputGroup>
    <InputGroup>
      <InputGroupInput aria-label="Timeout" aria-invalid defaultValue="-1" />
      <InputGroupAddon align="inline-end">
        <InputGroupText>seconds</InputGroupText>
      </InputGroupAddon>
    </InputGroup>
    <InputGroup>
      <InputGroupInput aria-label="Fixed" defaultValue="Set by your organization" disabled />
    </InputGroup>
    <InputGroup>
      <InputGroupTextarea aria-label="Message" placeholder="Write a message" />
      <InputGroupAddon align="block-end">
        <InputGroupText>0 of 200</InputGroupText>
        <InputGroupButton variant="default" size="icon-xs" aria-label="Send" className="ml-auto">
          <ArrowUp />
        </InputGroupButton>
      </InputGroupAddon>
    </InputGroup>
    <Textarea aria-label="Notes" placeholder="Notes" />
  </Section>
);
