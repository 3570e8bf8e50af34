/*
 * Draws the settings row with the track selector; it keeps no state, and hands each choice to
 * `setTrack`.
 */
import { LabelledSelect, SettingRow } from '@vorn/ui';

/**
 * The keys are the track values found in the updater's state, the values what the person reads.
 */
const TRACKS: Record<string, string> = { stable: 'Stable', preview: 'Preview' };

interface UpdateTrackRowProps {
  track: string;
  setTrack: (track: string) => void;
  disabled: boolean;
}

/** Which versions the program updates itself to. */
export const UpdateTrackRow = ({ track, setTrack, disabled }: UpdateTrackRowProps) => (
  <SettingRow title="Update track" description="Use stable releases or preview builds.">
    <LabelledSelect
      aria-label="Update track"
      labels={TRACKS}
      value={track}
      onValueChange={setTrack}
      disabled={disabled}
    />
  </SettingRow>
);
