/*
 * Shows the notebook's interpreter above the packages it has. The interpreter and the lifecycle
 * are read live from the client's state, while the packages are requested and kept in the
 * component. A change of the client, the executable, the lifecycle or the busy state makes the
 * effect ask again, and the old list stays up until the new answer replaces it.
 */
import { ScrollArea, SkeletonText, TipButton } from '@vorn/ui';
import { X } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useNotebookPage } from '../useNotebookPage';
import { useIsBusy, useRuntimeState } from '../session/useSession';

type Packages = { name: string; version: string }[];

/** The notebook's Python and what it can import. */
export function PythonRail({ side, onClose }: { side: 'left' | 'right'; onClose: () => void }) {
  const { client } = useNotebookPage();
  const python = useRuntimeState((state) => state.python);
  const lifecycle = useRuntimeState((state) => state.lifecycle);
  // Turns true when the first run begins to wait and false when the last is done, so a queue of
  // several cells causes two requests and not two per cell.
  const isBusy = useIsBusy();
  // Undefined until the first answer, then either the list or the reason why there is none.
  const [packages, setPackages] = useState<Packages | { failure: string }>();
  useEffect(() => {
    let isCurrent = true;
    const show = (result: typeof packages) => isCurrent && setPackages(result);
    client.request('packages').then(show, (error: Error) => show({ failure: error.message }));
    // The request itself goes on, but its answer is ignored. Without this a slow answer from
    // before a run could overwrite the newer list, or one from a former client could appear.
    return () => void (isCurrent = false);
    // A cell may have installed some.
  }, [client, python?.executable, lifecycle, isBusy]);
  return (
    <aside
      aria-label="Python"
      data-side={side}
      // In a narrow pane it covers the cells.
      className="flex w-64 flex-none flex-col border-border-subtle max-[32rem]:absolute max-[32rem]:inset-0 max-[32rem]:z-10 max-[32rem]:w-full max-[32rem]:border-0! max-[32rem]:bg-background data-[side=left]:order-first data-[side=left]:border-r data-[side=right]:border-l"
    >
      <div className="flex items-start gap-2 py-2 pr-1.5 pl-3">
        <div className="min-w-0 flex-1">
          <h2 className="truncate text-sm font-medium">{python?.name ?? 'Python'}</h2>
          {python && (
            <p className="text-xs leading-snug wrap-anywhere text-muted-foreground">
              Python {python.version}
              <br />
              {python.executable}
            </p>
          )}
        </div>
        <TipButton aria-label="Close" onClick={onClose}>
          <X />
        </TipButton>
      </div>
      <ScrollArea className="min-h-0 flex-1">
        <div className="px-3 pb-3 text-xs leading-snug">
          <h3 className="py-1.5 text-muted-foreground">Packages</h3>
          <PackageList packages={packages} />
        </div>
      </ScrollArea>
    </aside>
  );
}

function PackageList({ packages }: { packages: Packages | { failure: string } | undefined }) {
  // This check has to come first, since the "in" below throws on undefined. An array has no
  // "failure" key and so passes on to the list.
  if (!packages) return <SkeletonText className="animate-late" />;
  if ('failure' in packages) return <p className="text-destructive">{packages.failure}</p>;
  if (packages.length === 0) return <p className="text-muted-foreground">No packages are installed.</p>;
  return (
    <ul className="grid grid-cols-[minmax(0,1fr)] gap-1">
      {packages.map(({ name, version }) => (
        <li key={name} className="flex justify-between gap-3">
          <span className="max-w-3/4 flex-none truncate">{name}</span>
          <span className="truncate text-muted-foreground tabular-nums">{version}</span>
        </li>
      ))}
    </ul>
  );
}
