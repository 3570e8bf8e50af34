/*
 * Runs the settings page on which outside AI apps are let in, paired and removed. The page reads
 * the shared state with useDomainState and sends its changes through one runner from
 * useExternalAppsAction, so a single busy flag and a single error cover the switch, the port,
 * pairing and removal. A successful pairing is handed up to the page, which opens the token dialog
 * with it; pressing Remove stores the app, which opens the question dialog. Each dialog stays
 * mounted until it reports that it has closed.
 */
import type { DomainObjectHandle } from '@vorn/kernel';
import { useDomainObject, useDomainState } from '@vorn/kernel/react';
import {
  externalAppsObject,
  ExternalAppsPort,
  type ExternalAppsState,
  type PairedApp,
} from '@vorn/plugin-core/contracts';
import {
  Alert,
  AlertDescription,
  AlertTitle,
  Button,
  FieldError,
  Input,
  QuestionDialog,
  SettingRow,
  SettingsList,
  SettingsSectionHeading,
  Switch,
} from '@vorn/ui';
import { CircleAlert } from 'lucide-react';
import { useState } from 'react';
import { submitting } from '../submitting';
import { externalAppsEndpointUrl } from './externalClientSetup';
import { ExternalClientTokenDialog, type Pairing } from './ExternalClientTokenDialog';

/**
 * Kept outside the component, so the selector is the same function on every render.
 */
const wholeState = (state: ExternalAppsState) => state;
/**
 * Applied through the input's maxLength, which counts UTF-16 code units. Trimming before pairing
 * can only make the name shorter.
 */
const NAME_LIMIT = 64;

/** Runs changes of the outside apps, and keeps why the last one failed. */
function useExternalAppsAction() {
  const apps = useDomainObject(externalAppsObject);
  // A count and not a flag, because changes may overlap: with two running, the first to end takes
  // it from 2 to 1, and `busy` stays true until the second ends as well.
  const [busyCount, setBusyCount] = useState(0);
  const [error, setError] = useState<Error>();
  // Resolves to an object around the result, so a caller can test for success even where the
  // operation itself yields nothing. Plain undefined means that there was no handle yet or that
  // the operation failed. Failures of the operation end up in `error` and are not thrown on, which
  // is why callers may drop the promise with `void`.
  const run = async <Result,>(
    operation: (methods: DomainObjectHandle<typeof externalAppsObject>['methods']) => Promise<Result>,
  ) => {
    if (!apps) return undefined;
    setBusyCount((count) => count + 1);
    setError(undefined);
    try {
      // The await has to stay inside the try: returning the bare promise would carry a rejection
      // past the catch, and the finally would lower the count before the work was done.
      return { result: await operation(apps.methods) };
    } catch (failure) {
      // Whatever else was thrown is wrapped, so that the page can rely on `error.message`.
      setError(failure instanceof Error ? failure : new Error(String(failure)));
      return undefined;
    } finally {
      setBusyCount((count) => count - 1);
    }
  };
  return { run, busy: busyCount > 0, error };
}

type Runner = ReturnType<typeof useExternalAppsAction>;
interface PartProps {
  state: ExternalAppsState;
  runner: Runner;
}

/**
 * For an error only the short note appears here; the page shows the listener's message in an alert
 * of its own.
 */
function ExternalAppsEndpointStatus({ listener }: Pick<ExternalAppsState, 'listener'>) {
  switch (listener.status) {
    case 'running':
      return (
        <>
          Listening on <code className="font-mono text-xs wrap-anywhere">{listener.url}</code>
        </>
      );
    case 'error':
      return 'Not running';
    case 'stopped':
      return 'Off';
  }
}

function PortForm({ state: { port, defaultPort }, runner: { run, busy } }: PartProps) {
  // Undefined means that nothing was typed, and the field follows the saved port. An emptied field
  // is the empty string, which `??` lets through, so the saved port does not jump back in while
  // someone is typing.
  const [typed, setTyped] = useState<string>();
  const text = typed ?? String(port);
  // Number('') is 0, so blank text goes in as undefined rather than as port 0. safeParse does not
  // throw: when the schema refuses the value, `chosen` is undefined, which marks the field invalid
  // and keeps Save off.
  const { data: chosen } = ExternalAppsPort.safeParse(text.trim() === '' ? undefined : Number(text));
  // Typing the port that is already saved leaves nothing to do: with 9400 saved, entering 9400
  // keeps Save off.
  const canSave = !busy && chosen !== undefined && chosen !== port;
  // The default button sends null in place of a number.
  const change = async (next: number | null) => {
    // The typed text is dropped only after success, when the field can follow the saved port
    // again. After a failure it stays, ready for another try.
    if (await run(({ setPort }) => setPort({ port: next }))) setTyped(undefined);
  };
  return (
    <form
      noValidate
      className="flex flex-wrap items-center justify-end gap-2"
      onSubmit={submitting(() => canSave && void change(chosen))}
    >
      {port !== defaultPort && (
        <Button variant="ghost" size="sm" disabled={busy} onClick={() => void change(null)}>
          Use default ({defaultPort})
        </Button>
      )}
      <label htmlFor="external-apps-port" className="text-muted-foreground">
        Port
      </label>
      <Input
        id="external-apps-port"
        inputMode="numeric"
        autoComplete="off"
        className="h-control-sm w-18 tabular-nums"
        value={text}
        aria-invalid={chosen === undefined}
        onChange={(event) => setTyped(event.target.value)}
      />
      <Button type="submit" variant="outline" size="sm" disabled={!canSave}>
        Save
      </Button>
    </form>
  );
}

/**
 * An undefined locale means the default one of the runtime. The formatter is made once and shared
 * by all rows.
 */
const times = new Intl.DateTimeFormat(undefined, { dateStyle: 'medium', timeStyle: 'short' });
const timeOf = (iso: string) => times.format(new Date(iso));

function PairForm({
  state,
  runner: { run, busy },
  onPaired,
}: Omit<PartProps, 'state'> & { state: ExternalAppsState | undefined; onPaired: (pairing: Pairing) => void }) {
  const [name, setName] = useState('');
  // The form is drawn before the state has arrived, and until then pairing counts as off.
  const isEnabled = state?.enabled ?? false;
  const canPair = isEnabled && !busy && name.trim() !== '';
  const pair = async () => {
    // Checked again here, so that pairing does not hang on the disabled button alone; it also
    // narrows `state` for the lines below.
    if (!state || !canPair) return;
    // The address travels with the pairing from here on, so a later change of port does not alter
    // what an open dialog shows.
    const url = externalAppsEndpointUrl(state);
    const paired = await run((methods) => methods.pair({ name: name.trim() }));
    // After a failure the name stays in the field, and the page shows the runner's error below the
    // form.
    if (!paired) return;
    setName('');
    onPaired({ ...paired.result, url });
  };
  return (
    <form noValidate className="flex gap-2" onSubmit={submitting(() => void pair())}>
      <Input
        aria-label="App name"
        placeholder="App name, e.g. Cursor on this Mac"
        maxLength={NAME_LIMIT}
        autoComplete="off"
        disabled={!isEnabled}
        value={name}
        onChange={(event) => setName(event.target.value)}
      />
      <Button type="submit" variant="outline" disabled={!canPair}>
        Pair app
      </Button>
    </form>
  );
}

function RemoveExternalAppDialog({
  app,
  run,
  onClosed,
}: Pick<Runner, 'run'> & { app: PairedApp; onClosed: () => void }) {
  // Mounting is what opens the question, so it begins open. Closing first sets this to false, and
  // the parent removes the component only on onClosed.
  const [isOpen, setOpen] = useState(true);
  return (
    <QuestionDialog
      open={isOpen}
      title={`Remove ${app.name}?`}
      description="The app is disconnected immediately and its token stops working. To use it again, pair it again with a new token."
      onClose={() => setOpen(false)}
      onClosed={onClosed}
      answers={[
        {
          label: 'Remove',
          variant: 'destructive',
          run() {
            // This calls the `run` from the props, not the method around it: a shorthand method's
            // name is not in scope in its own body. The question closes without waiting, so a
            // failure shows on the page.
            void run(({ revoke }) => revoke({ id: app.id }));
            setOpen(false);
          },
        },
      ]}
    />
  );
}

/** Which outside AI apps may use the program's tools, and where they find them. */
export function ExternalAiAppsSettings() {
  // Undefined until the state arrives; meanwhile the switch is disabled and the endpoint row is
  // left out.
  const state = useDomainState(externalAppsObject, wholeState);
  const runner = useExternalAppsAction();
  // Holds the new token from pairing until its dialog has closed, when it is set back to
  // undefined.
  const [pairing, setPairing] = useState<Pairing>();
  // Keeps the app itself and not just its id, so the question can still name it after it has left
  // the list.
  const [removed, setRemoved] = useState<PairedApp>();
  const { run, busy, error } = runner;
  const apps = state?.apps ?? [];
  return (
    <>
      <SettingsSectionHeading />
      <SettingsList>
        <SettingRow
          setting="vorn.shell/external-apps"
          controlId="external-apps-enabled"
          title="Allow external AI apps"
          description="Paired apps such as Cursor or Claude Code can use the same Vorn Zudovuz tools as the built-in agent, including changing environments. They ask for approval themselves, not Vorn Zudovuz."
        >
          <Switch
            id="external-apps-enabled"
            aria-label="Allow external AI apps"
            checked={state?.enabled ?? false}
            disabled={!state || busy}
            onCheckedChange={(enabled) => void run(({ setEnabled }) => setEnabled({ enabled }))}
          />
        </SettingRow>
        {state && (
          <SettingRow
            setting="vorn.shell/external-apps-endpoint"
            title="Endpoint"
            description={<ExternalAppsEndpointStatus listener={state.listener} />}
          >
            <PortForm state={state} runner={runner} />
          </SettingRow>
        )}
      </SettingsList>
      {state?.listener.status === 'error' && (
        <Alert variant="destructive">
          <CircleAlert />
          <AlertTitle>External AI apps endpoint is not running</AlertTitle>
          <AlertDescription>{state.listener.message}</AlertDescription>
        </Alert>
      )}
      <section aria-labelledby="paired-apps" className="grid gap-3">
        <div>
          <h2 id="paired-apps" className="font-medium">
            Paired apps
          </h2>
          <p className="text-muted-foreground">
            Each app gets its own token. Remove an app to disconnect it immediately.
          </p>
        </div>
        {apps.length === 0 ? (
          <p className="rounded-lg border border-dashed px-4 py-5 text-center text-muted-foreground">
            No apps paired yet.
          </p>
        ) : (
          <SettingsList role="list">
            {apps.map((app) => (
              <div key={app.id} role="listitem">
                <SettingRow
                  title={app.name}
                  description={`Added ${timeOf(app.createdAt)}${app.lastUsedAt ? ` · Last used ${timeOf(app.lastUsedAt)}` : ''}`}
                >
                  <Button
                    variant="destructive"
                    size="sm"
                    aria-label={`Remove ${app.name}`}
                    disabled={busy}
                    onClick={() => setRemoved(app)}
                  >
                    Remove
                  </Button>
                </SettingRow>
              </div>
            ))}
          </SettingsList>
        )}
        <PairForm state={state} runner={runner} onPaired={setPairing} />
        {state && !state.enabled && (
          <p className="text-muted-foreground">Turn on Allow external AI apps to pair an app.</p>
        )}
        <FieldError>{error?.message}</FieldError>
      </section>
      {pairing && <ExternalClientTokenDialog pairing={pairing} onClosed={() => setPairing(undefined)} />}
      {removed && <RemoveExternalAppDialog app={removed} run={run} onClosed={() => setRemoved(undefined)} />}
    </>
  );
}
