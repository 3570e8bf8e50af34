/*
 * Builds the page of keyboard shortcuts: first the panels that plugins contribute, then rows for
 * the remaining commands, grouped by category. The key bindings are read once at the top and
 * passed down, so the rows work from the same commands, overrides and conflicts. A row turns what
 * its control reports into an update of the keybindings object and keeps no copy of the result;
 * new keys show when the hook delivers them. Failed saves are told through `useRefusedChange`.
 */
import { chordLabel, commandChords, deedOf, isLeftToTexts } from '@vorn/kernel/keys';
import { ContributionView, useContributions } from '@vorn/kernel/react';
import { shortcutsPanelPoint } from '@vorn/plugin-shell/contracts';
import { Button, mergeClasses, SettingsList, SettingsSectionHeading, toast, useSettingTarget } from '@vorn/ui';
import { RotateCcw } from 'lucide-react';
import { ResetButton } from '../ResetButton';
import { useRefusedChange } from '../useRefusedChange';
import { groupCommandsByCategory } from './commandGroups';
import { formatChordLabels, useKeybindingResolution } from './keybindingHooks';
import { KeyRecorder } from './KeyRecorder';
import { ShortcutChoiceMenu } from './ShortcutChoiceMenu';
import { ShortcutLabelChip } from './ShortcutLabels';
import { panelCommandKeys, shortcutSettingId } from './shortcutSettings';

type Keys = ReturnType<typeof useKeybindingResolution>;
type Command = Keys['commands'][number];

interface CommandProps {
  command: Command;
  keys: Keys;
}

interface KeysControlProps extends CommandProps {
  /**
   * A chord replaces the keys, and null turns them off.
   */
  onChange: (chord: string | null) => void;
  onReset: () => void;
}

/** What changes a command's keys, or only shows them where they cannot be changed. */
function KeysControl({ command, keys: { resolution, overrides, platform }, onChange, onReset }: KeysControlProps) {
  const { key, metadata } = command;
  const { title, handledLocally, keybindingChoices, keybindingFollows } = metadata;
  // An override of null means turned off, which is different from having no override. A command
  // missing from the resolution has no chords either.
  const chords = overrides[key] === null ? [] : (resolution.byCommand[key] ?? []);
  if (!handledLocally) {
    return <KeyRecorder label={title} {...{ chords, platform }} onRecord={onChange} onTurnOff={() => onChange(null)} />;
  }
  // Handled where it is used, without choices or following another command: the keys are only
  // shown.
  if (!keybindingChoices || keybindingFollows !== undefined) {
    return <ShortcutLabelChip labels={formatChordLabels(chords, platform)} />;
  }
  // The first chord of the command's own keybinding on this platform. Picking it resets instead of
  // storing an override, so the row counts as unchanged and needs no reset button.
  const [standard] = commandChords(command, platform);
  return (
    <ShortcutChoiceMenu
      label={title}
      choices={commandChords({ metadata: { ...metadata, keybinding: keybindingChoices } }, platform)}
      value={chords[0]}
      platform={platform}
      onChange={(chord) => (chord === standard ? onReset() : onChange(chord))}
    />
  );
}

function ShortcutRow({ command, keys }: CommandProps) {
  const tellRefused = useRefusedChange();
  const { key, metadata } = command;
  const { title } = metadata;
  const { commands, overrides, resolution, keybindings, platform } = keys;
  // Several commands can share one row when title and deed agree, and the list shows only the
  // first of them. All their keys are changed and reset together, or the hidden ones would keep
  // the old chords.
  const own = commands
    .filter((other) => other.metadata.title === title && deedOf(other) === deedOf(command))
    .map((other) => other.key);
  // Sends nothing while the keybindings object is undefined. A rejected update is told to the
  // person here, as the controls do not wait for it.
  const change = (request: Parameters<NonNullable<typeof keybindings>['methods']['update']>[0]) =>
    void keybindings?.methods.update(request).catch(tellRefused);
  const reset = () => change({ set: {}, reset: own });
  const isOff = overrides[key] === null;
  // The first command of a conflict holds the keys, and only the later ones are warned. With
  // `['a', 'b']`, `b` has index 1 and names `a` as the holder, while `a` has index 0 and gets no
  // warning; a command outside the conflict gives -1.
  const conflict = isOff ? undefined : resolution.conflicts.find((one) => one.commands.indexOf(key) > 0);
  const holder = conflict?.commands[0];
  const leftToTexts = resolution.byCommand[key]?.find((chord) => isLeftToTexts(chord, key, overrides, platform));
  return (
    <div
      role="listitem"
      {...useSettingTarget(`vorn.shell/${shortcutSettingId(key)}`)}
      className="flex min-h-11 flex-wrap items-center justify-end gap-1 px-4 py-2"
    >
      <div className="min-w-0 flex-1 basis-28">
        <span className={mergeClasses('font-medium', isOff && 'text-muted-foreground')}>{title}</span>
        {holder !== undefined && (
          <p className="leading-snug text-warning">
            Its shortcut is used by “{commands.find((one) => one.key === holder)?.metadata.title ?? holder}”.
          </p>
        )}
        {leftToTexts !== undefined && (
          <p className="leading-snug text-muted-foreground">
            {chordLabel(leftToTexts, platform)} stays with the text in an editor, a notebook or a terminal.
          </p>
        )}
      </div>
      <div className="flex max-w-full flex-row-reverse items-center gap-1">
        <KeysControl
          {...{ command, keys }}
          onChange={(chord) => change({ set: Object.fromEntries(own.map((one) => [one, chord])), reset: [] })}
          onReset={reset}
        />
        <ResetButton
          label={`Reset ${title}`}
          isNeeded={own.some((one) => Object.hasOwn(overrides, one))}
          onReset={reset}
        />
      </div>
    </div>
  );
}

/** All keys that hold, each changeable where it stands. */
export function ShortcutsSettings() {
  const panels = useContributions(shortcutsPanelPoint);
  const keys = useKeybindingResolution();
  const tellRefused = useRefusedChange();
  const inPanels = panelCommandKeys(panels);
  /** The person may have chosen dozens of them, one by one. */
  const resetAll = async () => {
    // Holds the overrides from before the reset, including each null of a command that was turned
    // off, so that undoing can set them all again.
    const { overrides, keybindings } = keys;
    // Awaited, so the message and its undo appear only after the reset has succeeded; a failure
    // goes to the caller's `catch`.
    await keybindings?.methods.resetAll();
    const undo = () => void keybindings?.methods.update({ set: overrides, reset: [] }).catch(tellRefused);
    toast.success('All shortcuts were reset', { action: { label: 'Undo', onClick: undo } });
  };
  // Commands that a panel already shows are left out, or they would appear twice.
  const groups = groupCommandsByCategory(keys.commands.filter(({ key }) => !inPanels.has(key)));
  return (
    <>
      <SettingsSectionHeading
        actions={
          <Button
            variant="outline"
            size="sm"
            disabled={Object.keys(keys.overrides).length === 0}
            onClick={() => void resetAll().catch(tellRefused)}
          >
            <RotateCcw data-icon="inline-start" />
            Reset all
          </Button>
        }
      />
      {panels.map((panel) => (
        <section key={panel.key} aria-label={panel.metadata.title}>
          <ContributionView contribution={panel} select={({ component }) => component} />
        </section>
      ))}
      {groups.map(({ name, commands }) => (
        <fieldset key={name} className="min-w-0">
          <legend className="mb-2 font-medium">{name}</legend>
          <SettingsList role="list">
            {commands.map((command) => (
              <ShortcutRow key={command.key} command={command} keys={keys} />
            ))}
          </SettingsList>
        </fieldset>
      ))}
    </>
  );
}
