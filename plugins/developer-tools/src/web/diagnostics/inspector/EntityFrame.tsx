import type { ReactNode } from 'react';
import type { Requirer } from '../describe/requirers';
import { type DescriptionItem, pluginValue } from '../describe/types';
import { DetailList } from '../kit/DetailList';
import { DiagnosticsSection } from '../kit/DiagnosticsSection';
import { HeaderRow } from '../kit/rows';

interface EntityFrameProps {
  /** The kind as the page's name for automation has it. */
  kind: string;
  id: string;
  title?: ReactNode;
  subtitle: ReactNode;
  status?: ReactNode;
  description?: string | undefined;
  items: readonly DescriptionItem[];
  itemsQaId?: string;
  children?: ReactNode;
}

/** The page of one thing: what it is in a card, and further sections below. */
export const EntityFrame = ({
  kind,
  id,
  title = <code className="font-mono text-xs">{id}</code>,
  subtitle,
  status,
  itemsQaId,
  children,
  ...details
}: EntityFrameProps) => (
  <div data-qa-id={`diagnostics-${kind}-${id}`} className="flex flex-col gap-6">
    <DiagnosticsSection>
      <HeaderRow {...{ title, subtitle, status }} />
      <DetailList {...details} {...(itemsQaId && { qaId: itemsQaId })} />
    </DiagnosticsSection>
    {children}
  </div>
);

/** Stands in the place of a page that leads nowhere. */
export const Missing = ({ noun, id }: { noun: string; id: string }) => (
  <p className="text-muted-foreground">
    No {noun} "{id}".
  </p>
);

export const RequiredBySection = ({ requirers }: { requirers: readonly Requirer[] }) => (
  <DiagnosticsSection title="Required by" qaId="diagnostics-required-by">
    <DetailList
      items={[
        {
          label: 'Plugins',
          values:
            requirers.length > 0
              ? requirers.map(({ pluginId, need }) => pluginValue(pluginId, { note: need }))
              : [{ text: 'No plugin requires it.' }],
        },
      ]}
    />
  </DiagnosticsSection>
);
