/*
 * Shows processor, memory and graphics memory use as three cells, each with a value, a note and a
 * bar. The raw usage is first turned into readings of one shape, so the cells need not know which
 * resource they show. A reading without a percentage counts as not measured, which changes the
 * text style and leaves the bar empty. While loading, placeholders cover the values.
 */
import { mergeClasses, SkeletonText } from '@vorn/ui';
import { Cpu, Gpu, type LucideIcon, MemoryStick } from 'lucide-react';
import type { ResourceUsage } from '../../contracts';
import { formatBytes, formatPercent, formatUsedOfTotal } from '../formats';

type System = ResourceUsage['system'];

interface Reading {
  value: string;
  /** Under the value. */
  note?: string;
  /**
   * Undefined means not measured, which is different from 0. It can exceed 100, as only the bar
   * limits it.
   */
  usedPercent?: number;
}

const UNAVAILABLE: Reading = { value: 'Unavailable' };

function memoryReading(used: number | null, total: number | null): Reading {
  // A total of 0 is treated like a missing one, which also avoids dividing by zero. A use of 0 is
  // a valid reading, so that one is compared with null alone.
  if (used === null || !total) return UNAVAILABLE;
  // With 8 of 32 units used, the note tells 24 free and the percentage is 25.
  return {
    value: formatUsedOfTotal(used, total),
    note: `${formatBytes(total - used)} free`,
    usedPercent: (used / total) * 100,
  };
}

/** What the three cells say. */
function readingsOf(system: System | undefined): Record<'cpu' | 'ram' | 'gpu', Reading> {
  // Without data all three cells still get a reading, so the strip keeps its layout.
  if (!system) return { cpu: UNAVAILABLE, ram: UNAVAILABLE, gpu: UNAVAILABLE };
  const { cpuPercent } = system;
  return {
    cpu: { value: formatPercent(cpuPercent), note: 'System usage', usedPercent: cpuPercent },
    ram: memoryReading(system.memoryUsedBytes, system.memoryTotalBytes),
    gpu: memoryReading(system.gpuMemoryUsedBytes, system.gpuMemoryTotalBytes),
  };
}

/**
 * The higher limit is tested first: 95 is destructive, 90 too, 70 up to just under 90 is a
 * warning, and less is success.
 */
const barClass = (percent: number) => (percent >= 90 ? 'bg-destructive' : percent >= 70 ? 'bg-warning' : 'bg-success');

function UsageBar({ value }: { value: number }) {
  // Keeps the width inside the track: 104 becomes 100 and -3 becomes 0. The colour is chosen from
  // the limited number as well.
  const percent = Math.min(100, Math.max(0, value));
  return (
    <div aria-hidden className="mt-auto pt-2.5">
      <div className="h-1 overflow-hidden rounded-full bg-state-selected-strong">
        <div
          className={mergeClasses(
            'h-full rounded-full transition-[width,background-color] duration-500',
            barClass(percent),
          )}
          style={{ width: `${percent}%` }}
        />
      </div>
    </div>
  );
}

interface UsageCellProps {
  title: string;
  icon: LucideIcon;
  reading: Reading;
  isLoading: boolean;
  /**
   * Shown unless switched off. The CPU cell does so because its main value already is the
   * percentage.
   */
  showsPercent?: boolean;
}

function UsageCell({ title, icon: Icon, reading, isLoading, showsPercent = true }: UsageCellProps) {
  const { value, note, usedPercent } = reading;
  // Compares with undefined so that an idle 0 percent still counts as measured and is written out
  // instead of a dash.
  const isMeasured = usedPercent !== undefined;
  // The minimum height and the non-breaking space in place of a missing note keep the cells
  // equally tall, whether they are loading, measured or unavailable.
  return (
    <div role="group" aria-label={title} className="flex flex-col px-4 pt-3 pb-3.5 tabular-nums">
      <div className="flex items-center justify-between">
        <span className="flex items-center gap-1.5">
          <Icon className="text-muted-foreground" />
          {title}
        </span>
        {showsPercent && (
          <span className="text-muted-foreground">
            {isLoading ? <SkeletonText className="w-7" /> : isMeasured ? formatPercent(usedPercent) : '—'}
          </span>
        )}
      </div>
      <div
        className={mergeClasses(
          'mt-1.5 flex min-h-[1.875rem] items-center text-balance',
          isMeasured || isLoading ? 'text-xl font-medium' : 'text-xs text-muted-foreground',
        )}
      >
        {isLoading ? <SkeletonText className="w-24" /> : value}
      </div>
      <div className="text-xs text-muted-foreground">{note ?? '\u00a0'}</div>
      <UsageBar value={usedPercent ?? 0} />
    </div>
  );
}

/** How busy the computer is, in one strip. */
export function SystemMonitor({ usage, isLoading }: { usage: ResourceUsage | undefined; isLoading: boolean }) {
  // Missing usage reads as "Unavailable". During loading the cells put placeholders over that
  // word, so isLoading has to be passed along separately.
  const { cpu, ram, gpu } = readingsOf(usage?.system);
  return (
    <section aria-labelledby="system-monitor" className="@container grid gap-2">
      <h2 id="system-monitor" className="font-medium">
        System Monitor
      </h2>
      <div className="grid divide-border-subtle rounded-lg border max-@lg:divide-y @lg:grid-cols-3 @lg:divide-x">
        <UsageCell title="CPU" icon={Cpu} reading={cpu} isLoading={isLoading} showsPercent={false} />
        <UsageCell title="RAM" icon={MemoryStick} reading={ram} isLoading={isLoading} />
        <UsageCell title="GPU" icon={Gpu} reading={gpu} isLoading={isLoading} />
      </div>
    </section>
  );
}
