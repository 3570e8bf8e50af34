import type { Cue } from './notificationSettings';

const HIGH = 783.99;
const LOW = 523.25;

const SOUNDS: Record<Cue, { peak: number; notes: [first: number, second: number] }> = {
  done: { peak: 0.12, notes: [HIGH, LOW] },
  needsYou: { peak: 0.16, notes: [LOW, HIGH] },
};

const SILENCE = 0.0001;
/** The loudness of each note's overtones. */
const OVERTONES = [1, 0.28, 0.08];

let context: AudioContext | undefined;
/** How many tones have yet to end. */
let sounding = 0;

function playChimeNote(audio: AudioContext, frequency: number, start: number, duration: number, peak: number): void {
  const envelope = audio.createGain();
  envelope.gain.setValueAtTime(SILENCE, start);
  envelope.gain.linearRampToValueAtTime(peak, start + 0.008);
  envelope.gain.exponentialRampToValueAtTime(SILENCE, start + duration);
  envelope.connect(audio.destination);
  OVERTONES.forEach((loudness, index) => {
    const gain = audio.createGain();
    gain.gain.value = loudness;
    gain.connect(envelope);
    const tone = audio.createOscillator();
    tone.frequency.value = frequency * (index + 1);
    tone.connect(gain);
    tone.start(start);
    tone.stop(start + duration + 0.02);
    sounding += 1;
    tone.onended = () => {
      sounding -= 1;
      // Silence, too, keeps the processor busy.
      if (sounding === 0) void audio.suspend();
    };
  });
}

/** A chime of two notes: falling when something is done, rising when somebody is needed. */
export function playCueSound(cue: Cue): void {
  try {
    context ??= new AudioContext();
    const { peak, notes } = SOUNDS[cue];
    const start = context.currentTime + 0.01;
    playChimeNote(context, notes[0], start, 0.3, peak);
    playChimeNote(context, notes[1], start + 0.11, 0.45, peak);
    void context.resume();
  } catch {
    // There is nothing to hear it with.
  }
}
