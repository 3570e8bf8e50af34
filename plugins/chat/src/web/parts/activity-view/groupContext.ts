import { createContext, useContext } from 'react';
import type { ActivityKind } from '../activity/kinds';

/** What a group of work tells the subgroups inside it. */
interface GroupContextValue {
  /** Only the live or just ended step is drawn, without a header of its own. */
  isCompact: boolean;
  /** The first index of the step that has just ended. */
  settlingStart?: number | undefined;
  /** How far the work has come; steps before it are over. */
  furthestIndex: number;
  /** Opens the group for good. */
  expand?: (() => void) | undefined;
}

export const GroupContext = createContext<GroupContextValue>({ isCompact: false, furthestIndex: -1 });
export const useGroup = (): GroupContextValue => useContext(GroupContext);

interface SubgroupInfo {
  kind: ActivityKind;
  /** How many calls it holds. The row of an only call leaves out what the subgroup's header says. */
  size: number;
  expand: () => void;
}

export const SubgroupInfoContext = createContext<SubgroupInfo | undefined>(undefined);
export const useSubgroupInfo = (): SubgroupInfo | undefined => useContext(SubgroupInfoContext);
