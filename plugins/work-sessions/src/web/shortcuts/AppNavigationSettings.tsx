/*
 * Draws the settings for the number keys that lead to tabs and sessions: a summary while closed,
 * and a card for each series when open. What is shown is worked out from the stored overrides on
 * each render. A choice on a card becomes a set of changes, which is sent to the keybindings
 * object, and the new state comes back from there. No copy of the keys is kept here.
 */
import { kernelKeybindingsObject } from '@vorn/kernel';
import type { Platform } from '@vorn/kernel/keys';
import { useDomainObject, useDomainState, useKernel, useSdk } from '@vorn/kernel/react';
import { tellFailure } from '@vorn/plugin-shell/contracts';
import {
  Button,
  Collapsible,
  CollapsibleContent,
  SettingsList,
  SettingsRow,
  Switch,
  ToggleGroup,
  ToggleGroupItem,
} from '@vorn/ui';
import { useState } from 'react';
import {
  buildNumberKeySeries,
  chooseSeriesModifier,
  enableSeries,
  modifierPrefix,
  type NumberKeySeries,
  type OverrideChanges,
  PLATFORM_MODIFIERS,
  type SeriesModifier,
  seriesKeyLabel,
} from './numberKeySeries';
import { NumberKeysPreview } from './NumberKeysPreview';

const LABEL = 'Customize app navigation';
/**
 * The modifiers are left out because seriesKeyLabel already gives a text for those.
 */
const STATE_LABELS: Partial<Record<NumberKeySeries['current'], string>> = { none: 'Off', custom: 'Custom' };

interface SeriesCardProps {
  series: NumberKeySeries;
  platform: Platform;
  /**
   * Turning off is a choice of its own, `none`, while turning on leaves it to `onEnable` to find a
   * modifier.
   */
  onChoose: (modifier: SeriesModifier | 'none') => void;
  onEnable: () => void;
}

function SeriesCard({ series: { id, title, current }, platform, onChoose, onEnable }: SeriesCardProps) {
  const isOff = current === 'none';
  // Undefined for a series that is off or custom: then no modifier is pressed and the preview gets
  // no prefix. A custom series still counts as on.
  const modifier = isOff || current === 'custom' ? undefined : current;
  return (
    <div className="flex min-w-0 flex-1 basis-64 flex-col gap-3 rounded-md border border-border-subtle p-3">
      <div className="flex items-center justify-between font-medium">
        {title}
        <Switch
          aria-label={`Enable ${title} 1–9`}
          checked={!isOff}
          onCheckedChange={(isOn) => (isOn ? onEnable() : onChoose('none'))}
        />
      </div>
      <NumberKeysPreview seriesId={id} prefix={modifier && modifierPrefix(modifier, platform)} />
      <ToggleGroup<SeriesModifier>
        aria-label={`Modifier for ${title} 1–9`}
        variant="outline"
        size="sm"
        spacing={0}
        disabled={isOff}
        value={modifier ? [modifier] : []}
        onValueChange={([chosen]) => {
          // A click on the pressed modifier may report an empty choice. That changes nothing, as
          // only the switch turns a series off.
          if (chosen) onChoose(chosen);
        }}
        className="w-full"
      >
        {PLATFORM_MODIFIERS[platform].map((choice) => (
          <ToggleGroupItem key={choice.modifier} value={choice.modifier} className="flex-1">
            {choice.symbol && <span aria-hidden>{choice.symbol}</span>}
            {choice.label}
          </ToggleGroupItem>
        ))}
      </ToggleGroup>
    </div>
  );
}

/** Chooses the modifier with which the number keys lead to tabs and to sessions. */
export function AppNavigationSettings() {
  const { platform } = useKernel().keyboard;
  const keybindings = useDomainObject(kernelKeybindingsObject);
  const sdk = useSdk();
  const overrides = useDomainState(kernelKeybindingsObject, (state) => state.overrides) ?? {};
  const [isOpen, setOpen] = useState(false);
  const all = buildNumberKeySeries(overrides, platform);
  // Without a usable series there is nothing to set. The return stands below the hooks, which must
  // run in the same order on each render.
  if (all.length === 0) return null;

  // Splits the changes in two: a chord or null is stored, undefined removes the stored override.
  // So { a: 'Alt+Digit1', b: null, c: undefined } sets a and b and resets c.
  const apply = (changes: OverrideChanges) => {
    const entries = Object.entries(changes);
    // Compared with undefined alone, because null has to be kept: it means that the command has no
    // key.
    const set = Object.fromEntries(entries.flatMap(([key, chord]) => (chord === undefined ? [] : [[key, chord]])));
    const reset = entries.flatMap(([key, chord]) => (chord === undefined ? [key] : []));
    // The panel goes on showing what is stored.
    keybindings?.methods
      .update({ set, reset })
      .catch(tellFailure(sdk, 'Could not save the change', 'Nothing changed.'));
  };
  const keys = all.flatMap(({ commands }) => commands.map(({ key }) => key));
  // Asks whether the key is there, not for its value, so a series that was turned off with null
  // can be restored too. Each key is then mapped to undefined, which `apply` turns into a reset.
  const restore = keys.some((key) => Object.hasOwn(overrides, key)) && (
    <Button variant="ghost" size="sm" onClick={() => apply(Object.fromEntries(keys.map((key) => [key, undefined])))}>
      Restore defaults
    </Button>
  );
  // A series without a common modifier has no key label, and shows Off or Custom in its place.
  const summary = all.map((series) => (
    <span key={series.id} className="text-muted-foreground">
      {series.title}{' '}
      <span className="text-foreground">{seriesKeyLabel(series, platform) ?? STATE_LABELS[series.current]}</span>
    </span>
  ));
  // The cards pass the whole list to chooseSeriesModifier and enableSeries, since one choice may
  // also have to move the other series.
  return (
    <Collapsible open={isOpen} onOpenChange={setOpen}>
      <SettingsList>
        <SettingsRow.Row>
          <SettingsRow.Trigger aria-label={LABEL}>
            <SettingsRow.Content>
              <SettingsRow.Title>App Navigation</SettingsRow.Title>
            </SettingsRow.Content>
          </SettingsRow.Trigger>
          <SettingsRow.Actions className="gap-4">
            {isOpen ? restore : summary}
            <SettingsRow.Toggle label={LABEL} open={isOpen} tabIndex={-1} />
          </SettingsRow.Actions>
        </SettingsRow.Row>
        <CollapsibleContent>
          <div className="flex flex-wrap gap-3 p-4">
            {all.map((series) => (
              <SeriesCard
                key={series.id}
                series={series}
                platform={platform}
                onChoose={(modifier) => apply(chooseSeriesModifier(all, series.id, modifier, platform))}
                onEnable={() => apply(enableSeries(all, series.id, platform))}
              />
            ))}
          </div>
        </CollapsibleContent>
      </SettingsList>
    </Collapsible>
  );
}
