/*
 * Keeps eight points that chase the pointer, and one brightness shared by them all. The caller
 * reports the pointer through `moveTo` and `leave`, and then calls `step` once for each slice of
 * time, which is where points and brightness change gradually. `isResting` tells the caller when
 * further steps would bring nothing worth drawing.
 */
import { dotGridSettings } from './dotGridSettings';

interface Point {
  x: number;
  y: number;
}

const NOWHERE: Point = { x: -10_000, y: -10_000 };
const LENGTH = 8;
const FOLLOW = 0.34 - 0.26 * dotGridSettings.trail;

const towards = (from: Point, to: Point, share: number): Point => ({
  x: from.x + (to.x - from.x) * share,
  y: from.y + (to.y - from.y) * share,
});

/** Points that run after the pointer, each after the one before it, and fade when it has gone. */
export class PointerTrail {
  points: readonly Point[] = Array.from({ length: LENGTH }, () => NOWHERE);
  /** From 0, unseen, to 1. */
  intensity = 0;
  #target = NOWHERE;
  #isInside = false;

  get isInside(): boolean {
    return this.#isInside;
  }

  get isResting(): boolean {
    if (!this.#isInside) return this.intensity === 0;
    const { x: toX, y: toY } = this.#target;
    return this.intensity > 0.995 && this.points.every(({ x, y }) => Math.hypot(x - toX, y - toY) < 0.5);
  }

  moveTo(target: Point): void {
    this.#target = target;
    // The trail begins where the pointer comes in.
    if (!this.#isInside && this.intensity < 0.01) this.points = this.points.map(() => target);
    this.#isInside = true;
  }

  leave(): void {
    this.#isInside = false;
  }

  step(): void {
    this.intensity += ((this.#isInside ? 1 : 0) - this.intensity) * 0.12;
    const [head = NOWHERE, ...rest] = this.points;
    const moved = [this.#isInside ? towards(head, this.#target, 0.34) : head];
    for (const [index, point] of rest.entries()) {
      // With `trail` at 0.5 `FOLLOW` is 0.21, so the second point covers about 20% of its way in a
      // step and the last about 16%: the tail stretches.
      const share = Math.max(0.045, FOLLOW * (1 - 0.035 * (index + 1)));
      moved.push(towards(point, moved[index] ?? NOWHERE, share));
    }
    this.points = moved;
    // Losing 12% a step takes very long to reach 0, and once the pointer is out `isResting` waits
    // for exactly 0. Without this cut the caller would go on drawing an unseen trail.
    if (!this.#isInside && this.intensity < 0.01) {
      this.intensity = 0;
      this.points = this.points.map(() => NOWHERE);
    }
  }
}
