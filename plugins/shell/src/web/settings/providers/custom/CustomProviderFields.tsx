/*
 * Draws the form for a custom provider from a state object that the caller owns, and holds no form
 * values itself. Each edit goes back through `change` as a partial form, so the text fields, the
 * key field and both tables read from one place. Problems are filed by place: a text field clears
 * its own on typing, while the tables report and clear theirs through a setter bound to their
 * place. Saving is not started here; a failed save comes in as `error` and is shown only while the
 * form has no problem of its own.
 */
import {
  Collapsible,
  CollapsibleContent,
  CollapsibleTrigger,
  Field,
  FieldError,
  FieldLabel,
  Input,
  LabelledSelect,
  mergeClasses,
} from '@vorn/ui';
import { ChevronDown } from 'lucide-react';
import { useEffect, useId, useRef } from 'react';
import type { ApiFormat } from './customProviderForm';
import { HeaderTable } from './HeaderTable';
import { KeyField } from './KeyField';
import { ModelTable } from './ModelTable';
import type { CustomProviderFormState } from './useCustomProviderForm';

/**
 * Typed as a full record over `ApiFormat`, so a format added to the contract does not compile
 * until it has a label here.
 */
const formatLabels: Readonly<Record<ApiFormat, string>> = {
  'openai-compatible': 'OpenAI Compatible',
  'openai-responses': 'OpenAI Responses',
  'anthropic-messages': 'Anthropic Messages',
};

interface CustomProviderFieldsProps {
  state: CustomProviderFormState;
  /** Why the last attempt to save failed. */
  error: string | undefined;
}

export function CustomProviderFields({ state, error }: CustomProviderFieldsProps) {
  // One prefix for each mounted form. The suffixes tie label, input and problem text together, and
  // two forms on a page at once do not share ids.
  const id = useId();
  const { isEditing, form, isKeyTouched, isAdvancedOpen, problems } = state;
  const { change, setKeyTouched, setAdvancedOpen, setProblem } = state;

  // Called as a plain function, not used as a component: a component defined in here would be a
  // new type on each render, so React would remount the input and the keyboard would leave it
  // after every character.
  const textField = (key: 'name' | 'baseURL', label: string, placeholder: string) => (
    <Field>
      <FieldLabel htmlFor={`${id}-${key}`}>{label}</FieldLabel>
      <Input
        id={`${id}-${key}`}
        value={form[key]}
        placeholder={placeholder}
        aria-invalid={problems[key] !== undefined}
        aria-describedby={`${id}-${key}-problem`}
        autoComplete="off"
        spellCheck={false}
        onChange={(event) => {
          change({ [key]: event.target.value });
          // The key stays in `problems` with the value undefined, so later checks have to look at
          // values and not at which keys exist.
          setProblem(key)(undefined);
        }}
      />
      <FieldError id={`${id}-${key}-problem`}>{problems[key]}</FieldError>
    </Field>
  );
  const fieldsElement = useRef<HTMLDivElement>(null);
  // Runs when the save error changes or a new `problems` object is made. The query takes the first
  // match in document order, so a problem higher in the form wins over the line at the bottom, and
  // `nearest` scrolls nothing that is already in view.
  useEffect(() => {
    // In a low window the words may stand outside of what is in view.
    fieldsElement.current?.querySelector('[data-slot=field-error]')?.scrollIntoView({ block: 'nearest' });
  }, [error, problems]);
  // Cleared places count as no problem: `{ name: undefined }` gives false, `{ name: undefined,
  // model: 'Enter a model ID' }` gives true.
  const hasOwnProblem = Object.values(problems).some(Boolean);
  // Counts the added rows only, not a header still being typed. It stands in the trigger, so it
  // can be read while the section is closed.
  const headerCount = form.headers.length;

  return (
    <div ref={fieldsElement} className="grid min-w-0 gap-5">
      <div className="grid gap-x-4 gap-y-5 sm:grid-cols-2">
        {textField('name', 'Provider name', 'Local vLLM')}
        <Field>
          <FieldLabel htmlFor={`${id}-format`}>API format</FieldLabel>
          <LabelledSelect
            id={`${id}-format`}
            className="w-full"
            labels={formatLabels}
            value={form.apiFormat}
            onValueChange={(apiFormat) => change({ apiFormat })}
          />
        </Field>
      </div>
      {textField('baseURL', 'Base URL', 'https://api.example.com/v1')}
      <KeyField
        isEditing={isEditing}
        value={form.apiKey}
        isTouched={isKeyTouched}
        onChange={(apiKey, isTouched) => {
          change({ apiKey });
          // The flag is kept beside the text because an empty text alone is ambiguous: untouched
          // it means leave the stored key, touched it means remove it. Both have to be set
          // together.
          setKeyTouched(isTouched);
        }}
      />
      <section aria-labelledby={`${id}-models`}>
        <h3 id={`${id}-models`} className="font-medium">
          Models
        </h3>
        <p className="mt-1 leading-snug text-muted-foreground">Add each model ID exposed by this endpoint.</p>
        <ModelTable
          models={form.models}
          newModel={form.newModel}
          error={problems.model}
          onModels={(models) => change({ models })}
          onNewModel={(newModel) => change({ newModel })}
          onError={setProblem('model')}
        />
      </section>
      <Collapsible
        open={isAdvancedOpen}
        onOpenChange={setAdvancedOpen}
        className="-mt-2 -mb-1 border-t border-border-subtle pt-3"
      >
        <CollapsibleTrigger className="flex w-full items-center justify-between rounded-sm text-left outline-none focus-visible:ring-3 focus-visible:ring-ring/34">
          <span className="grid">
            <span className="font-medium">Advanced settings</span>
            <span className="leading-snug text-muted-foreground">
              Custom request headers{headerCount > 0 && ` · ${headerCount}`}
            </span>
          </span>
          <ChevronDown
            className={mergeClasses(
              'size-3.5 text-muted-foreground transition-[rotate] duration-150',
              isAdvancedOpen && 'rotate-180',
            )}
          />
        </CollapsibleTrigger>
        <CollapsibleContent>
          <div className="pt-3">
            <HeaderTable
              headers={form.headers}
              newHeader={form.newHeader}
              error={problems.header}
              onHeaders={(headers) => change({ headers })}
              onNewHeader={(newHeader) => change({ newHeader })}
              onError={setProblem('header')}
            />
          </div>
        </CollapsibleContent>
      </Collapsible>
      <FieldError>{problems.form ?? (hasOwnProblem ? undefined : error)}</FieldError>
    </div>
  );
}
