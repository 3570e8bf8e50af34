import { onLetterShown } from '../keyboard/typing';

/** So often an endless animation moves on: often enough to see that something goes on. */
const STEP_MS = 80;
/** Who writes presses the next key sooner than this. */
const LONGEST_PAUSE_MS = 250;

/** What moves, with the effect that it has while it is seen. */
const paced = new Map<Animation, KeyframeEffect>();
let timer: ReturnType<typeof setTimeout> | undefined;

/** One time for all: what appears anew goes on where it was. Always in the first round, for each new one is an event. */
function timeIn(effect: KeyframeEffect, now: number): number {
  const { delay = 0, duration } = effect.getComputedTiming();
  return delay + ((now - delay) % Number(duration));
}

const isShown = ({ target }: KeyframeEffect) =>
  target?.checkVisibility({ contentVisibilityAuto: true, visibilityProperty: true });

function step(): void {
  const now = performance.now();
  // First all questions, then all changes: after each change the next question would have the page styled anew.
  const all = [...paced].map(([animation, effect]) => ({
    animation,
    effect,
    isPaused: animation.playState === 'paused',
    time: isShown(effect) ? timeIn(effect, now) : undefined,
  }));
  for (const { animation, effect, isPaused, time } of all) {
    if (!isPaused) {
      // Its element is gone or no longer moves.
      paced.delete(animation);
    } else if (time !== undefined) {
      animation.effect ??= effect;
      animation.currentTime = time;
    } else {
      // Also what stands still in a hidden session would have the browser draw a frame more after each other one.
      animation.effect = null;
    }
  }
}

function stepAfter(wait: number): void {
  clearTimeout(timer);
  timer = setTimeout(() => {
    timer = undefined;
    step();
    if (paced.size > 0) stepAfter(STEP_MS);
  }, wait);
}

function pace({ target }: AnimationEvent): void {
  if (!(target instanceof Element)) return;
  // What belongs to the element too, like its `::before`, is only found among all below it.
  for (const animation of target.getAnimations({ subtree: true })) {
    const { effect } = animation;
    if (!(effect instanceof KeyframeEffect) || effect.getTiming().iterations !== Infinity) continue;
    animation.pause();
    paced.set(animation, effect);
  }
  if (paced.size > 0 && timer === undefined) stepAfter(STEP_MS);
}

/**
 * A frame of its own right before the next letter would keep that waiting, and in the letter's own frame the browser
 * would also draw all that lies between the two.
 */
function stepBetweenLetters(): void {
  if (paced.size === 0) return;
  step();
  stepAfter(LONGEST_PAUSE_MS);
}

/**
 * Moves spinners and all else that never ends: together, some times a second, and only what is seen. Left to the browser
 * a single one has the window drawn anew sixty times a second, and each typed letter waits for that.
 */
export function paceEndlessAnimations(): void {
  document.addEventListener('animationstart', pace);
  onLetterShown(stepBetweenLetters);
}
