/*
 * Shows the server's port, load mode and network switch as a form without a save button. The hook
 * keeps the typed values and at most one waiting save, which a timer, a choice or unmounting
 * carries out. Each save parses the port, compares the values with the newest stored settings and
 * calls onSave only if they differ. Refs let a late save reach the current props and not those of
 * the render that planned it.
 */
import {
  FieldError,
  Input,
  LabelledSelect,
  SettingRow,
  SettingsList,
  SkeletonBlock,
  SkeletonText,
  Switch,
} from '@vorn/ui';
import { useEffect, useRef, useState } from 'react';
import type { ServerSettings } from '../../contracts';
import { changedSettings, parsePort, serverSettingsFormValues, type ServerSettingsValues } from './serverSettingsForm';

const SAVE_DELAY_MS = 400;

const LOAD_MODES = { one: 'One model', all: 'All models' };

interface ModelServerSettingsProps {
  /** What is stored. The form takes its values from it once. */
  settings: ServerSettings;
  disabled: boolean;
  /** Why the last change could not be saved. */
  error: string | undefined;
  onSave: (settings: ServerSettings) => void;
}

/** Saves a choice at once, and what is typed when the person pauses or the page goes away. */
function useSettingsForm({ settings, onSave }: Pick<ModelServerSettingsProps, 'settings' | 'onSave'>) {
  const [values, setValues] = useState(() => serverSettingsFormValues(settings));
  const [problem, setProblem] = useState<string>();
  // A save may run 400 ms after the change that caused it, and by then the stored settings or the
  // handler may be different ones.
  const latest = useRef({ settings, onSave });
  latest.current = { settings, onSave };
  const waiting = useRef<{ values: ServerSettingsValues; timer: number }>(undefined);

  // Takes the waiting values out first, so that each change is handled once: a later call finds
  // nothing and returns. A port such as 70000 sets the problem and ends here without reaching
  // onSave.
  const save = () => {
    const { values: typed, timer } = waiting.current ?? {};
    clearTimeout(timer);
    waiting.current = undefined;
    if (!typed) return;
    const port = parsePort(typed.port);
    if (!port.ok) {
      setProblem(port.error);
      return;
    }
    const changed = changedSettings(typed, port.value, latest.current.settings);
    // Nothing is sent when the values are back at what is stored, as when 8080 becomes 8081 and
    // then 8080 again before the pause.
    if (changed) latest.current.onSave(changed);
  };
  const latestSave = useRef(save);
  latestSave.current = save;
  // The empty dependency list ties this cleanup to unmounting, and going through the ref makes it
  // run the newest save. A port typed 100 ms before leaving the page is therefore still handled.
  useEffect(() => () => latestSave.current(), []);

  const change = (part: Partial<ServerSettingsValues>) => {
    const next = { ...values, ...part };
    setValues(next);
    setProblem(undefined);
    clearTimeout(waiting.current?.timer);
    // Every change replaces the timer, so typing 8, 80, 808 and 8080 without a pause of 400 ms
    // leads to one save, with 8080.
    waiting.current = { values: next, timer: window.setTimeout(() => latestSave.current(), SAVE_DELAY_MS) };
    // A choice saves at once and takes a port that is still waiting along, since the waiting
    // values hold the whole form. Clearing the port passes an empty string, not undefined, and so
    // waits like other typing.
    if (part.port === undefined) save();
  };
  return { values, problem, change };
}

/** How the server runs. What is changed is saved by itself. */
export function ModelServerSettings({ settings, disabled, error, onSave }: ModelServerSettingsProps) {
  const { values, problem, change } = useSettingsForm({ settings, onSave });
  return (
    <div className="grid gap-2">
      <SettingsList>
        <SettingRow
          setting="vorn.local-inference/server-port"
          controlId="server-port"
          title="Server port"
          description="Leave blank to choose an available port automatically."
        >
          <Input
            id="server-port"
            type="number"
            inputMode="numeric"
            min={1}
            max={65_535}
            placeholder="Automatic"
            className="w-28 tabular-nums"
            value={values.port}
            disabled={disabled}
            aria-invalid={problem !== undefined}
            onChange={({ target }) => change({ port: target.value })}
          />
        </SettingRow>
        <SettingRow
          setting="vorn.local-inference/models-kept-loaded"
          title="Models kept loaded"
          description="Keep one model loaded to reduce memory use, or retain every model you use."
        >
          <LabelledSelect
            aria-label="Models kept loaded"
            labels={LOAD_MODES}
            value={values.modelLoadMode}
            disabled={disabled}
            onValueChange={(modelLoadMode) => change({ modelLoadMode })}
          />
        </SettingRow>
        <SettingRow
          setting="vorn.local-inference/local-network"
          title="Serve on local network"
          description="Allow trusted devices on your Wi-Fi or LAN to connect."
        >
          <Switch
            aria-label="Serve on local network"
            checked={values.serveOnLocalNetwork}
            disabled={disabled}
            onCheckedChange={(isOn) => change({ serveOnLocalNetwork: isOn })}
          />
        </SettingRow>
      </SettingsList>
      <FieldError>{problem ?? error}</FieldError>
    </div>
  );
}

/**
 * The three rows stand in for the three settings in their order, the last one shaped like a
 * switch.
 */
export const ServerSettingsSkeleton = () => (
  <div role="status" aria-label="Loading server settings" aria-busy className="animate-late">
    <SettingsList>
      {['h-control w-28', 'h-control w-28', 'h-4.5 w-8 rounded-full'].map((control, index) => (
        <SettingRow
          key={index}
          title={<SkeletonText className="w-32" />}
          description={<SkeletonText className="w-80 max-w-full" />}
        >
          <SkeletonBlock className={control} />
        </SettingRow>
      ))}
    </SettingsList>
  </div>
);
