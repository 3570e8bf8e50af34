/*
 * Shows the form that installs one marketplace item and carries the installation through. The
 * wanted place, the method and the typed values are state; the possible places, the parameters,
 * the requirements and the config content are derived from them at each render. A submit hands the
 * places and one common request to the install run, which reports what failed. Success in all
 * places closes the dialog, and a failure keeps it open with the messages and a choice ready for
 * another try.
 */
import {
  Button,
  Dialog,
  DialogContent,
  DialogFooter,
  DialogHeader,
  DialogTitle,
  type DialogFrame,
  dialogRoot,
  Field,
  FieldLabel,
  Input,
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
  Spinner,
} from '@vorn/ui';
import { type SubmitEvent, useId, useState } from 'react';
import {
  type InstalledItem,
  type MarketplaceItem,
  type MarketplaceTarget,
  mcpConfigContent,
  type McpParameter,
} from '../../contracts';
import { commandOfMcpConfig } from '../commands/launchCommands';
import { MissingCommandNotice } from '../commands/MissingCommandNotice';
import { useMissingCommand } from '../commands/useMissingCommand';
import { installMethodsOf, parametersFor } from '../model/items';
import { Notice } from '../Notice';
import { buildMcpConfigPreview, isSecretParameterKey } from '../preview/buildMcpConfigPreview';
import { McpConfigPreview } from '../preview/McpConfigPreview';
import { type PlaceChoice, placesLabel, placesOf, possibleChoice } from './installPlaces';
import { PlacePicker } from './PlacePicker';
import { type RunOutcome, useInstallRun } from './useInstallRun';

interface MarketplaceInstallDialogProps {
  item: MarketplaceItem;
  /** Where the item is already. */
  installations: readonly InstalledItem[];
  targets: readonly MarketplaceTarget[];
  activeWorkspaceId: string | undefined;
  frame: DialogFrame;
  onInstalled: (item: MarketplaceItem) => void;
}

/** Asks where, and for what the item needs, and shows what will run before it installs. */
export function MarketplaceInstallDialog(props: MarketplaceInstallDialogProps) {
  const { item, installations, targets, activeWorkspaceId, frame, onInstalled } = props;
  // Ties the submit button to the form, since it stands in the footer outside of it, and is the
  // stem for the ids of the fields.
  const id = useId();
  const methods = installMethodsOf(item);
  // Starts with the first method. For an item without methods it stays undefined, and the
  // requirements then come from the item itself.
  const [methodName, setMethodName] = useState(methods[0]?.name);
  // Holds only the parameters that have been edited, by key. A field that is cleared again stays
  // in as an empty text.
  const [values, setValues] = useState<Readonly<Record<string, string>>>({});
  // The wish, which may no longer be possible in full. What the form shows and installs is the
  // choice derived from it below.
  const [wanted, setWanted] = useState<PlaceChoice>('all');
  const { isInstalling, outcome, run } = useInstallRun(item);

  // Derived at each render, so a workspace that gets the item while the dialog is open drops out.
  // If all workspaces are wanted but the item is already installed globally, this becomes the
  // active workspace when it is still free, otherwise the first free one, or an empty list when
  // none is left.
  const choice = possibleChoice(wanted, { installations, targets, activeWorkspaceId });
  const places = placesOf(choice, targets);
  const parameters = parametersFor(item, methodName);
  // Text of nothing but spaces counts as missing, since it trims to an empty string. Optional
  // parameters never hold up the installation.
  const isComplete = parameters.every(({ key, optional }) => optional || values[key]?.trim());
  // The list of the chosen method wins even when it is empty, because ?? moves on to the item's
  // list only for null or undefined.
  const prerequisites = methods.find(({ name }) => name === methodName)?.prerequisites ?? item.prerequisites ?? [];
  // Feeds the search for a missing command, the preview and the reviewedContent of the request.
  // Keep it one value for all three, so that the content sent along is the one the preview was
  // built from. The typed values are not in it; they travel as parameters.
  const content = item.type === 'mcp' ? mcpConfigContent(item, methodName) : undefined;
  // A hook has to run at each render, so other item types pass undefined instead of skipping the
  // call.
  const missing = useMissingCommand(content === undefined ? undefined : commandOfMcpConfig(content));

  // Does nothing during a run, so the dialog stays until the outcome is known. The frame, the
  // Cancel button and the chat fix all close through here.
  const close = () => isInstalling || frame.onClose();
  // The values go with the method: another one may ask for other parameters, and leftovers would
  // be sent with the request.
  const chooseMethod = (name: string | null) => {
    setMethodName(name ?? undefined);
    setValues({});
  };
  async function install(event: SubmitEvent): Promise<void> {
    event.preventDefault();
    // Repeats the conditions that disable the submit button, so the form cannot start a second run
    // or an incomplete one in some other way. The list of places is empty when the item is already
    // everywhere or nothing is ticked.
    if (isInstalling || !isComplete || places.length === 0) return;
    // The request leaves out the place, which the run adds for each one. A place that fails does
    // not throw here but comes back in the failed list.
    const { failed } = await run(places, {
      item: { type: item.type, id: item.id },
      method: methodName,
      parameters: Object.keys(values).length > 0 ? values : undefined,
      reviewedContent: content,
    });
    // The parent is told only when no place failed; after a partial success the dialog stays open
    // and lists both kinds.
    if (failed.length === 0) {
      onInstalled(item);
      frame.onClose();
    } else if (wanted !== 'all') {
      // The next press tries only these.
      setWanted(failed.flatMap(({ place }) => place.workspaceId ?? []));
    }
  }

  return (
    <Dialog {...dialogRoot({ ...frame, onClose: close })}>
      <DialogContent
        showCloseButton={false}
        className="flex max-h-[min(48rem,calc(100%-4rem))] flex-col overflow-hidden sm:max-w-md"
        data-qa-id="marketplace-install-dialog"
      >
        <DialogHeader>
          <DialogTitle className="truncate">Install {item.name}</DialogTitle>
        </DialogHeader>
        <form
          id={id}
          onSubmit={(event) => void install(event)}
          className="-mx-4 -my-2 grid min-h-0 content-start gap-5 overflow-y-auto py-2 pr-2 pl-4 [scrollbar-gutter:stable]"
        >
          <Field>
            <FieldLabel htmlFor={`${id}-place`}>Install in</FieldLabel>
            <PlacePicker
              id={`${id}-place`}
              choice={choice}
              onChoiceChange={setWanted}
              installations={installations}
              targets={targets}
            />
          </Field>
          {missing && <MissingCommandNotice missing={missing} onFixInChat={close} />}
          {methods.length > 1 && (
            <Field>
              <FieldLabel htmlFor={`${id}-method`}>Install method</FieldLabel>
              <Select value={methodName} onValueChange={chooseMethod}>
                <SelectTrigger id={`${id}-method`} className="w-full" data-qa-id="marketplace-install-method">
                  <SelectValue />
                </SelectTrigger>
                <SelectContent>
                  {methods.map(({ name }) => (
                    <SelectItem key={name} value={name}>
                      {name}
                    </SelectItem>
                  ))}
                </SelectContent>
              </Select>
            </Field>
          )}
          {prerequisites.length > 0 && (
            <Notice tone="plain" title="Requirements">
              <ul className="ml-6.5 grid list-disc gap-1 pl-4 leading-snug">
                {prerequisites.map((text) => (
                  <li key={text}>{text}</li>
                ))}
              </ul>
            </Notice>
          )}
          {parameters.map((parameter) => (
            <ParameterField
              key={`${methodName} ${parameter.key}`}
              parameter={parameter}
              value={values[parameter.key] ?? ''}
              onChange={(value) => setValues((typed) => ({ ...typed, [parameter.key]: value }))}
            />
          ))}
          {content !== undefined && <McpConfigPreview preview={buildMcpConfigPreview(content, values)} />}
          {outcome && outcome.failed.length > 0 && <Failures outcome={outcome} />}
        </form>
        <DialogFooter>
          <Button variant="outline" disabled={isInstalling} onClick={close}>
            Cancel
          </Button>
          <Button
            type="submit"
            form={id}
            disabled={isInstalling || !isComplete || places.length === 0}
            data-qa-id="marketplace-install-submit"
            className="min-w-0"
          >
            {isInstalling && <Spinner data-icon="inline-start" />}
            <span className="truncate">
              {isInstalling ? 'Installing…' : `${places.length > 0 ? 'Install in ' : ''}${placesLabel(places)}`}
            </span>
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

interface ParameterFieldProps {
  parameter: McpParameter;
  value: string;
  onChange: (value: string) => void;
}

/**
 * One labelled input for one parameter. The text lives in the dialog's values, and the key, not
 * the shown name, decides whether it is masked.
 */
function ParameterField({ parameter: { name, key, placeholder, optional }, value, onChange }: ParameterFieldProps) {
  // Each field has its own id, so that its label leads to its own input.
  const id = useId();
  return (
    <Field>
      <FieldLabel htmlFor={id}>
        {name}
        {optional && ' (optional)'}
      </FieldLabel>
      <Input
        id={id}
        type={isSecretParameterKey(key) ? 'password' : 'text'}
        autoComplete="off"
        spellCheck={false}
        placeholder={placeholder}
        value={value}
        onChange={({ target }) => onChange(target.value)}
      />
    </Field>
  );
}

/**
 * Built once for the module. Three labels become "A, B, and C", two become "A and B".
 */
const joinLabels = new Intl.ListFormat('en', { type: 'conjunction' });

/**
 * The alert role lets screen readers announce the failures when they appear. The places that did
 * work are named below them, so it is clear what a new try no longer has to cover.
 */
const Failures = ({ outcome: { failed, succeeded } }: { outcome: RunOutcome }) => (
  <div role="alert" className="grid gap-1 leading-snug wrap-anywhere" data-qa-id="marketplace-install-failures">
    {failed.map(({ place, message }) => (
      <p key={place.label} className="text-destructive">
        Could not install in {place.label}: {message}
      </p>
    ))}
    {succeeded.length > 0 && (
      <p className="text-muted-foreground">Installed in {joinLabels.format(succeeded.map(({ label }) => label))}.</p>
    )}
  </div>
);
