import { isRecord } from '@vorn/kernel';
import { Badge } from '@vorn/ui';
import { Wrench } from 'lucide-react';
import { isHiddenDataPart } from '../activity/partClasses';

const PREFIX = /^vazureza-/;
const LABELS: Readonly<Record<string, string>> = {
  'vazureza-snapshot': 'Snapshot',
  'vazureza-retry': 'Retry',
  'vazureza-compaction': 'Compaction',
  'vazureza-agent': 'Agent event',
};

export function dataPartLabel(name: string, data: unknown): string {
  const hasType = name === 'vazureza-unsupported-part' && isRecord(data) && typeof data.type === 'string';
  if (hasType) return `Unsupported part: ${String(data.type)}`;
  return LABELS[name] ?? name.replace(PREFIX, '').replaceAll('-', ' ');
}

export function DataPartBadge({ name, data }: { name: string; data: unknown }) {
  if (isHiddenDataPart(name)) return null;
  return (
    <Badge variant="outline" className="my-2 rounded-full">
      <Wrench data-icon="inline-start" />
      {dataPartLabel(name, data)}
    </Badge>
  );
}
