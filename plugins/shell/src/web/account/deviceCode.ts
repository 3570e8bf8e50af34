/*
 * Counts down the life of a device code. The remaining seconds are worked out from the clock at
 * each tick and not by subtracting one, so late ticks do not add up to an error.
 */
import type { DeviceSignInState } from '@vorn/plugin-core/contracts';
import { useEffect, useState } from 'react';

const DEFAULT_LIFETIME_S = 900;

/** 15:00, 7:05, 0:00. */
export const formatCountdown = (seconds: number): string =>
  `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;

const secondsLeft = (expiresIn: number, startedAt = Date.now()): number =>
  Math.max(0, expiresIn - Math.floor((Date.now() - startedAt) / 1000));

/** For how many seconds the shown code is still good. Another code begins anew at once. */
export function useDeviceCodeCountdown({
  status,
  code = '',
  expiresIn = DEFAULT_LIFETIME_S,
  waitingSince,
}: Pick<DeviceSignInState, 'status' | 'code' | 'expiresIn' | 'waitingSince'>): number {
  const key = `${status} ${code} ${expiresIn} ${waitingSince}`;
  const [left, setLeft] = useState(() => ({ key, seconds: secondsLeft(expiresIn, waitingSince) }));
  // Setting state while rendering makes React render again before it shows anything, so a new code
  // does not flash the old time. In a status other than waiting the last number is kept.
  if (left.key !== key) {
    setLeft({ key, seconds: status === 'waiting' ? secondsLeft(expiresIn, waitingSince) : left.seconds });
  }
  useEffect(() => {
    if (status !== 'waiting') return undefined;
    // Without waitingSince the count starts when the effect runs, and that start is held fixed for
    // all ticks of this interval.
    const startedAt = waitingSince ?? Date.now();
    const timer = setInterval(() => setLeft({ key, seconds: secondsLeft(expiresIn, startedAt) }), 1000);
    return () => clearInterval(timer);
  }, [key, status, expiresIn, waitingSince]);
  return left.key === key ? left.seconds : expiresIn;
}
