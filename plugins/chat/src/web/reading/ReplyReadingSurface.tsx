import type { ReactNode } from 'react';
import { useIsInsideTurnWork } from '../parts/media/insideTurnWork';

interface ReplyReadingSurfaceProps {
  isWorking: boolean;
  children: ReactNode;
}

/** A reply's own words. What the agent said on the way is no part of them any more once its turn has ended. */
export function ReplyReadingSurface({ isWorking, children }: ReplyReadingSurfaceProps) {
  const isLeftOut = useIsInsideTurnWork() && !isWorking;
  return <div data-reading-surface={isLeftOut ? undefined : 'reply'}>{children}</div>;
}
