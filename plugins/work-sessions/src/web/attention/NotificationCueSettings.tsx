/*
 * Draws a row for each cue, with a button that plays its sound and a select for its mode. Modes
 * are read from the shared notification settings and written back there, where the notifier looks
 * them up at each event. The preview calls the player directly, so it is heard even when the mode
 * is set to never.
 */
import { useValue } from '@vorn/kernel/react';
import { Button, LabelledSelect, SettingRow, SettingsList, SettingsSectionHeading } from '@vorn/ui';
import { Play } from 'lucide-react';
import { type Cue, cueModes, notificationSettings } from './notificationSettings';
import { playCueSound } from './playCueSound';

/**
 * The cue ties a row together: it picks the sound, the stored mode and the id that links label and
 * select.
 */
const ROWS: readonly { cue: Cue; setting: string; title: string; description: string }[] = [
  {
    cue: 'done',
    setting: 'vorn.work-sessions/notify-done',
    title: 'When Vorn finishes',
    description: 'Vorn completed its turn.',
  },
  {
    cue: 'needsYou',
    setting: 'vorn.work-sessions/notify-needs-you',
    title: 'When Vorn needs you',
    description: 'An approval, a question, or an error.',
  },
];

/** The page on which the person says when the program makes itself heard. */
export function NotificationCueSettings() {
  // Both modes are stored as one value, so a change has to carry the other cue along.
  const modes = useValue(notificationSettings);
  return (
    <>
      <SettingsSectionHeading />
      <SettingsList>
        {ROWS.map(({ cue, setting, title, description }) => (
          <SettingRow
            key={cue}
            setting={setting}
            title={title}
            description={description}
            controlId={`notification-${cue}`}
          >
            <Button
              variant="ghost"
              size="icon-sm"
              aria-label={`Preview sound ${title.toLowerCase()}`}
              onClick={() => playCueSound(cue)}
              className="text-muted-foreground"
            >
              <Play />
            </Button>
            <LabelledSelect
              id={`notification-${cue}`}
              className="w-[16em]"
              labels={cueModes}
              value={modes[cue]}
              onValueChange={(mode) => notificationSettings.set({ ...modes, [cue]: mode })}
            />
          </SettingRow>
        ))}
      </SettingsList>
    </>
  );
}
