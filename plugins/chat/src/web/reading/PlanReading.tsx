import { ReadableText } from '@vorn/ui/reading';
import type { ReactNode } from 'react';
import { useChatRail } from './useChatRail';

/** A plan that can be read in Focus. */
export const PlanReading = ({ children }: { children: ReactNode }) => (
  <ReadableText kind="plan" hasText rail={useChatRail()} className="mx-auto max-w-3xl p-6">
    {children}
  </ReadableText>
);
