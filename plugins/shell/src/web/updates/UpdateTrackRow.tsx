import { SettingRow, Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '@vorn/ui';

const TRACKS = { stable: 'Stable', preview: 'Preview' };

interface UpdateTrackRowProps {
  track: string;
  setTrack: (track: string | null) => void;
  disabled: boolean;
}

/** Which versions the program updates itself to. */
export const UpdateTrackRow = ({ track, setTrack, disabled }: UpdateTrackRowProps) => (
  <SettingRow title="Update track" description="Use stable releases or preview builds.">
    <Select items={TRACKS} value={track} onValueChange={setTrack} disabled={disabled}>
      <SelectTrigger aria-label="Update track">
        <SelectValue />
      </SelectTrigger>
      <SelectContent>
        {Object.entries(TRACKS).map(([id, label]) => (
          <SelectItem key={id} value={id}>
            {label}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  </SettingRow>
);
