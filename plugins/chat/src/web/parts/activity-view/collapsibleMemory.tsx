import { createContext, type ReactNode, useContext, useMemo, useRef, useState } from 'react';

type OpenById = ReadonlyMap<string, boolean>;

/** What the person opened and closed, by message, for as long as the transcript is there. */
const CollapsibleMemoryContext = createContext<Map<string, OpenById> | undefined>(undefined);

interface Scope {
  openById: OpenById;
  setOpen(id: string, isOpen: boolean): void;
}

const CollapsibleScopeContext = createContext<Scope | undefined>(undefined);

export function CollapsibleMemoryProvider({ children }: { children: ReactNode }) {
  const [memory] = useState(() => new Map<string, OpenById>());
  return <CollapsibleMemoryContext value={memory}>{children}</CollapsibleMemoryContext>;
}

/** The foldable parts of one message. They stay as they were left when the message comes into view again. */
export function CollapsibleScope({ scope, children }: { scope: string; children: ReactNode }) {
  const memory = useContext(CollapsibleMemoryContext);
  const [openById, setOpenById] = useState<OpenById>(() => memory?.get(scope) ?? new Map());
  // A click opens a part and the groups around it, one after the other, before anything is drawn again.
  const latest = useRef(openById);
  const value = useMemo<Scope>(
    () => ({
      openById,
      setOpen(id, isOpen) {
        latest.current = new Map(latest.current).set(id, isOpen);
        memory?.set(scope, latest.current);
        setOpenById(latest.current);
      },
    }),
    [memory, scope, openById],
  );
  return <CollapsibleScopeContext value={value}>{children}</CollapsibleScopeContext>;
}

/** Whether the person opened or closed the part; undefined while they have not chosen. */
export function useCollapsibleState(id: string): [isOpen: boolean | undefined, setOpen: (isOpen: boolean) => void] {
  const scope = useContext(CollapsibleScopeContext);
  const [local, setLocal] = useState<boolean>();
  return [
    scope?.openById.get(id) ?? local,
    (isOpen) => {
      setLocal(isOpen);
      scope?.setOpen(id, isOpen);
    },
  ];
}

export function useAnyCollapsibleOpen(): boolean {
  const scope = useContext(CollapsibleScopeContext);
  return scope !== undefined && [...scope.openById.values()].includes(true);
}
