import type { DeviceSignInState } from '@vorn/plugin-core/contracts';
import { useEffect, useState } from 'react';

const DEFAULT_LIFETIME_S = 900;

/** 15:00, 7:05, 0:00. */
export const formatCountdown = (seconds: number): string =>
  `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;

/** For how many seconds the shown code is still good. Another code begins anew at once. */
export function useDeviceCodeCountdown({
  status,
  code = '',
  expiresIn = DEFAULT_LIFETIME_S,
}: Pick<DeviceSignInState, 'status' | 'code' | 'expiresIn'>): number {
  const key = `${status} ${code} ${expiresIn}`;
  const [left, setLeft] = useState({ key, seconds: expiresIn });
  if (left.key !== key) setLeft({ key, seconds: status === 'waiting' ? expiresIn : left.seconds });
  useEffect(() => {
    if (status !== 'waiting') return undefined;
    const startedAt = Date.now();
    const timer = setInterval(() => {
      const elapsed = Math.floor((Date.now() - startedAt) / 1000);
      setLeft({ key, seconds: Math.max(0, expiresIn - elapsed) });
    }, 1000);
    return () => clearInterval(timer);
  }, [key, status, expiresIn]);
  return left.key === key ? left.seconds : expiresIn;
}
