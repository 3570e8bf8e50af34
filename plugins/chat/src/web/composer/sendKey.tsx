import {
  type Chord,
  formatChordForDisplay,
  hasCommandModifier,
  parseCanonicalChord,
  type Platform,
} from '@vorn/kernel/keys';
import { useCommandChord, useKernel } from '@vorn/kernel/react';
import { chatCommandIds } from '@vorn/plugin-chat/contracts';
import { CornerDownLeft } from 'lucide-react';

/** Which Enter sends: the plain one, or the one with a modifier. */
type SendKeyMode = 'enter' | 'ctrlEnter';

export const sendKeyMode = (chord: Chord | undefined): SendKeyMode =>
  chord && hasCommandModifier(chord) ? 'ctrlEnter' : 'enter';

export const useSendChord = (): Chord | undefined =>
  parseCanonicalChord(useCommandChord(chatCommandIds.sendMessage) ?? '');

type EnterEvent = Pick<KeyboardEvent, 'shiftKey' | 'ctrlKey' | 'metaKey' | 'isComposing'>;

/** Whether this press of Enter sends. */
export const isSubmitKey = (event: EnterEvent, mode: SendKeyMode): boolean =>
  !event.shiftKey && !event.isComposing && (event.ctrlKey || event.metaKey) === (mode === 'ctrlEnter');

/** The modifiers of the send key as people read them; undefined when there are none. */
export function sendChordModifiers(chord: Chord | undefined, platform: Platform): string | undefined {
  if (!chord || !hasCommandModifier(chord)) return undefined;
  return formatChordForDisplay(chord, platform)
    .slice(0, -1)
    .join(platform === 'mac' ? '' : '+');
}

export function SendKeyHint() {
  const { platform } = useKernel().keyboard;
  const modifiers = sendChordModifiers(useSendChord(), platform);
  return (
    <span aria-hidden className="flex items-center gap-0.5">
      {modifiers}
      <CornerDownLeft className="size-3" />
    </span>
  );
}
