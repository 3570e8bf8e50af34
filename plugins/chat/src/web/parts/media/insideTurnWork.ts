import { createContext, useContext } from 'react';

/** True inside the section that folds away: what can be seen stands below it. */
export const InsideTurnWorkContext = createContext(false);
export const useIsInsideTurnWork = (): boolean => useContext(InsideTurnWorkContext);
