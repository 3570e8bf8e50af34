/*
 * Looks up the contributions to the session decoration point, keeps those made for one slot, and
 * renders each with the session and its interactivity as props.
 */
import { ContributionView, useContributions } from '@vorn/kernel/react';
import { type WorkSession, workSessionDecorationPoint } from '@vorn/plugin-work-sessions/contracts';

type DecorationSlot = 'row' | 'hover' | 'hover-branch';

interface SessionDecorationsProps {
  workSession: WorkSession;
  slot: DecorationSlot;
  interactive?: boolean;
}

/**
 * Contributions without an implementation are dropped too, so a caller can test the length to
 * learn whether the slot has anything to render.
 */
export const useDecorations = (slot: DecorationSlot) =>
  useContributions(workSessionDecorationPoint).filter(
    ({ metadata, implementation }) => metadata.slot === slot && implementation,
  );

/** What plugins show beside a session. */
export const SessionDecorations = ({ workSession, slot, interactive = false }: SessionDecorationsProps) =>
  useDecorations(slot).map((decoration) => (
    <ContributionView key={decoration.key} contribution={decoration} props={{ workSession, interactive }} />
  ));
