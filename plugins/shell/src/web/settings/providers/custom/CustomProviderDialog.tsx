import { useSdk } from '@vorn/kernel/react';
import { openLink } from '@vorn/plugin-shell/contracts';
import { type CustomAiProvider, CUSTOM_PROVIDER_DOCUMENTATION_URL } from '@vorn/plugin-core/contracts';
import {
  Badge,
  Button,
  Collapsible,
  CollapsibleContent,
  CollapsibleTrigger,
  ExternalLink,
  Field,
  FieldDescription,
  FieldError,
  FieldLabel,
  Input,
  LabelledSelect,
  mergeClasses,
} from '@vorn/ui';
import { ArrowUpRight, ChevronDown } from 'lucide-react';
import { useEffect, useId, useRef, useState } from 'react';
import { submitting } from '../../submitting';
import { BackButton, DialogStep, SubmitButton } from '../DialogStep';
import { customProviderId } from '../rules/customProviderRules';
import { ApiKeyField } from '../sign-in/ApiKeyField';
import {
  type ApiFormat,
  checkCustomProvider,
  type CustomProviderForm,
  emptyForm,
  type FormPlace,
  formFromCustomProvider,
} from './customProviderForm';
import { HeaderTable } from './HeaderTable';
import { ModelTable } from './ModelTable';

const formatLabels: Readonly<Record<ApiFormat, string>> = {
  'openai-compatible': 'OpenAI Compatible',
  'openai-responses': 'OpenAI Responses',
  'anthropic-messages': 'Anthropic Messages',
};

function SetupGuide() {
  const sdk = useSdk();
  return (
    <ExternalLink
      href={CUSTOM_PROVIDER_DOCUMENTATION_URL}
      onOpen={(url) => void openLink(sdk, url)}
      className="inline-flex items-center gap-0.75 font-medium text-foreground"
    >
      Setup guide
      <ArrowUpRight className="size-3" />
    </ExternalLink>
  );
}

interface KeyFieldProps {
  isEditing: boolean;
  value: string;
  isTouched: boolean;
  onChange: (value: string, isTouched: boolean) => void;
}

/** A key that is left alone stays as it is stored. */
function KeyField({ isEditing, value, isTouched, onChange }: KeyFieldProps) {
  const id = useId();
  const isRemoval = isEditing && isTouched && !value.trim();
  const help = isRemoval
    ? 'Any stored key will be removed when you save.'
    : isEditing
      ? 'Leave blank to keep the current authentication settings.'
      : 'Only needed when the endpoint requires authentication.';
  return (
    <Field>
      <div className="flex items-center justify-between">
        <FieldLabel htmlFor={id}>API key</FieldLabel>
        <Badge variant={isRemoval ? 'destructive' : 'ghost'} className="-my-1">
          {isRemoval ? 'Removal pending' : isEditing && isTouched ? 'New key' : 'Optional'}
        </Badge>
      </div>
      <ApiKeyField
        id={id}
        describedBy={`${id}-help`}
        value={value}
        placeholder={isEditing ? 'Enter a new API key' : 'Enter an API key'}
        onChange={(text) => onChange(text, text.trim() !== '')}
      />
      <div className="flex items-center justify-between gap-2">
        <FieldDescription id={`${id}-help`}>{help}</FieldDescription>
        {isEditing && (
          <Button
            variant="ghost"
            size="xs"
            className={mergeClasses('-my-1 -mr-2 flex-none', !isRemoval && 'text-destructive-text')}
            onClick={() => onChange('', !isRemoval)}
          >
            {isRemoval ? 'Keep stored key' : 'Remove stored key'}
          </Button>
        )}
      </div>
    </Field>
  );
}

interface CustomProviderDialogProps {
  /** The provider to edit; without one, a new one is made. */
  existing?: CustomAiProvider | undefined;
  /** The ids that are taken. */
  blockedIds: readonly string[];
  pending: boolean;
  /** Why the last attempt to save failed. */
  error: string | undefined;
  layout?: 'dialog' | 'inline';
  onBack?: (() => void) | undefined;
  onCancel: () => void;
  onSubmit: (provider: CustomAiProvider) => void;
}

/** An endpoint of the person's choice, with the models that it serves. */
export function CustomProviderDialog({
  existing,
  blockedIds,
  pending,
  error,
  layout = 'dialog',
  onBack,
  onCancel,
  onSubmit,
}: CustomProviderDialogProps) {
  const id = useId();
  const isEditing = existing !== undefined;
  const [form, setForm] = useState(() => (existing ? formFromCustomProvider(existing) : emptyForm));
  const [isKeyTouched, setKeyTouched] = useState(false);
  const [isAdvancedOpen, setAdvancedOpen] = useState(form.headers.length > 0);
  const [problems, setProblems] = useState<Partial<Record<FormPlace, string | undefined>>>({});
  const change = (changed: Partial<CustomProviderForm>) => setForm((before) => ({ ...before, ...changed }));
  const setProblem = (place: FormPlace) => (message: string | undefined) =>
    setProblems((before) => ({ ...before, [place]: message }));

  const submitCustomProvider = () => {
    if (pending) return;
    const result = checkCustomProvider(
      form,
      existing?.aiProviderId ?? customProviderId(form.name, blockedIds),
      isKeyTouched ? form.apiKey.trim() : undefined,
    );
    if ('provider' in result) {
      setProblems({});
      onSubmit(result.provider);
      return;
    }
    setProblems({ [result.place]: result.message });
    if (result.place === 'header') setAdvancedOpen(true);
  };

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
          setProblem(key)(undefined);
        }}
      />
      <FieldError id={`${id}-${key}-problem`}>{problems[key]}</FieldError>
    </Field>
  );
  const fieldsElement = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // In a low window the words may stand outside of what is in view.
    fieldsElement.current?.querySelector('[data-slot=field-error]')?.scrollIntoView({ block: 'nearest' });
  }, [error, problems]);
  const hasOwnProblem = Object.values(problems).some(Boolean);
  const headerCount = form.headers.length;

  const fields = (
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

  if (layout === 'inline') {
    return (
      <form noValidate className="grid min-w-0 gap-5" onSubmit={submitting(submitCustomProvider)}>
        {fields}
        <div className="flex flex-wrap items-center justify-between gap-2">
          <p className="text-muted-foreground">
            OpenAI- or Anthropic-compatible endpoint. <SetupGuide />
          </p>
          <div className="ml-auto flex gap-2">
            <Button variant="ghost" disabled={pending} onClick={onCancel}>
              Cancel
            </Button>
            <SubmitButton variant="outline" pending={pending} busy="Saving…">
              Save changes
            </SubmitButton>
          </div>
        </div>
      </form>
    );
  }
  return (
    <DialogStep
      pending={pending}
      title={isEditing ? 'Edit custom provider' : 'Add custom AI provider'}
      description={
        <>
          Add an OpenAI- or Anthropic-compatible endpoint. <SetupGuide />
        </>
      }
      onSubmit={submitCustomProvider}
      footer={
        <>
          {onBack ? (
            <BackButton disabled={pending} onClick={onBack} />
          ) : (
            <Button variant="outline" disabled={pending} onClick={onCancel}>
              Cancel
            </Button>
          )}
          <SubmitButton pending={pending} busy={isEditing ? 'Saving…' : 'Adding…'}>
            {isEditing ? 'Save changes' : 'Add AI Provider'}
          </SubmitButton>
        </>
      }
    >
      {fields}
    </DialogStep>
  );
}
