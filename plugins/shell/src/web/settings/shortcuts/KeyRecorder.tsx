/*
 * Shows the chords of a command on a button that can also record new ones, beside a second button
 * that turns them off. A click starts the recording; from then on `record` passes a key over,
 * shows a rejection, or hands the chord to the parent and stops. The chords belong to the parent,
 * and only the recording flag and the last rejection are kept here.
 */
import { eventToChord, formatChord, hasCommandModifier, type Platform, systemChordOwner } from '@vorn/kernel/keys';
import { useKernel } from '@vorn/kernel/react';
import { Button, focusFirstControl, mergeClasses } from '@vorn/ui';
import { X } from 'lucide-react';
import { type KeyboardEvent, useEffect, useState } from 'react';
import { formatChordLabels } from './keybindingHooks';
import { chipClass, ShortcutLabels } from './ShortcutLabels';

interface KeyRecorderProps {
  label: string;
  chords: readonly string[];
  platform: Platform;
  /**
   * Gets the chord as the text that `formatChord` makes, not as the chord object.
   */
  onRecord: (chord: string) => void;
  onTurnOff: () => void;
}

/** Shows a command's keys, and takes others: press it, then the new keys. */
export function KeyRecorder({ label, chords, platform, onRecord, onTurnOff }: KeyRecorderProps) {
  const { keyboard } = useKernel();
  const [isRecording, setRecording] = useState(false);
  const [rejection, setRejection] = useState<string>();
  useEffect(() => {
    if (!isRecording) return undefined;
    // No shortcut of the program answers until this is over.
    keyboard.setRecording(true);
    // Runs when the recording stops and also when the component is removed, so leaving the page
    // halfway does not keep the shortcuts silent.
    return () => keyboard.setRecording(false);
  }, [keyboard, isRecording]);

  // Also runs on blur. Clearing the rejection lets the next recording start with the prompt.
  const stop = () => {
    setRecording(false);
    setRejection(undefined);
  };
  const record = (event: KeyboardEvent) => {
    // Outside a recording the keys keep their usual effect, so Enter and Space can press the
    // button.
    if (!isRecording) return;
    event.preventDefault();
    event.stopPropagation();
    const { key, ctrlKey, metaKey, altKey } = event;
    // With Ctrl, Meta or Alt held, Escape is treated as a possible chord instead.
    if (key === 'Escape' && !ctrlKey && !metaKey && !altKey) return stop();
    const chord = eventToChord(event);
    // Such keys are passed over without a message, and the recording waits for the next one.
    if (!chord || !hasCommandModifier(chord)) return;
    const text = formatChord(chord);
    const owner = systemChordOwner(chord, platform);
    // Does not stop: after Ctrl+C is refused as reserved for Copy, other keys can be tried right
    // away.
    if (owner !== undefined) {
      setRejection(`${formatChordLabels([text], platform).join('')} is reserved for ${owner}.`);
      return;
    }
    onRecord(text);
    stop();
  };
  return (
    <span className="group/keys flex min-w-0 flex-row-reverse items-center gap-1">
      <button
        type="button"
        aria-label={`${isRecording ? 'Recording a new' : 'Change'} shortcut for ${label}`}
        aria-description={isRecording ? undefined : formatChordLabels(chords, platform).join(' or ') || 'None'}
        data-recording={isRecording || undefined}
        onClick={() => setRecording(true)}
        onKeyDown={record}
        onBlur={stop}
        className={mergeClasses(
          chipClass,
          'on-tint outline-hidden transition-colors hover:bg-state-selected-strong focus-visible:border-ring focus-visible:ring-3 focus-visible:ring-ring/34 data-recording:border-ring data-recording:bg-transparent data-recording:ring-3 data-recording:ring-ring/34',
        )}
      >
        {isRecording ? (
          <span role="status" className={rejection ? 'text-warning' : 'font-normal text-muted-foreground'}>
            {rejection ?? 'Type the new keys…'}
          </span>
        ) : chords.length > 0 ? (
          <ShortcutLabels labels={formatChordLabels(chords, platform)} />
        ) : (
          <span className="font-normal text-muted-foreground">None</span>
        )}
      </button>
      <Button
        variant="ghost"
        size="icon-xs"
        aria-label={`Turn off ${label}`}
        onClick={({ currentTarget }) => {
          // This button is about to vanish.
          focusFirstControl(currentTarget.parentElement);
          // The focus has to move first, because an invisible button cannot keep it. The recorder
          // button comes first in the markup, though the row is drawn in reverse.
          onTurnOff();
        }}
        className={mergeClasses(
          'text-muted-foreground opacity-0 group-focus-within/keys:opacity-100 group-hover/keys:opacity-100 hover:text-foreground',
          (isRecording || chords.length === 0) && 'invisible',
        )}
      >
        <X />
      </Button>
    </span>
  );
}
