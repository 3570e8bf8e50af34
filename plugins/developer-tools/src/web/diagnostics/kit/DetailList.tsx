/*
 * Draws labelled values as a definition list. DetailList hands each item to DetailItem, which
 * chooses the layout from the item's values, and Value chooses the markup from the fields a value
 * has.
 */
import type { ReactNode } from 'react';
import type { CodeValue, DescriptionItem, DescriptionValue } from '../describe/types';
import { EntityLink } from './trail';

export const CodeBlock = ({ children }: { children: string }) => (
  <pre className="overflow-x-auto rounded-md bg-state-hover px-3 py-2 font-mono text-xs leading-4.5">{children}</pre>
);

/**
 * The space before the note is real text, so code and note stay apart when they are copied; the
 * margin alone would not do that.
 */
const DetailValue = ({ code, link, note }: CodeValue) => (
  <span>
    {link ? <EntityLink entity={link} label={code} /> : <code className="font-mono text-xs wrap-anywhere">{code}</code>}
    {note && ' '}
    {note && <span className="ml-1 text-xs text-muted-foreground">{note}</span>}
  </span>
);

/**
 * Tests for the presence of a field, not its content, so an empty block or text is still drawn as
 * such. What passes both tests has a code.
 */
function Value({ value }: { value: DescriptionValue }): ReactNode {
  if ('block' in value) return <CodeBlock>{value.block}</CodeBlock>;
  if ('text' in value) return <span className="wrap-anywhere">{value.text}</span>;
  // An empty items list is truthy and still gets the wrapper with its QA id. The strings serve as
  // React keys below, so they must differ within one value.
  if (!value.items) return <DetailValue {...value} />;
  return (
    <div data-qa-id={`diagnostics-contribution-${value.code}`}>
      <DetailValue {...value} />
      <ul className="pl-3 text-xs text-muted-foreground">
        {value.items.map((item) => (
          <li key={item} className="wrap-anywhere">
            {item}
          </li>
        ))}
      </ul>
    </div>
  );
}

/** The label stands at the left of its values; what is printed in a block has the whole width below it. */
function DetailItem({ item: { label, values } }: { item: DescriptionItem }) {
  // One block makes the whole item wide: in PointPage's Decision item, the line of text stacks
  // above the block too.
  const isWide = values.some((value) => 'block' in value);
  return (
    <div className={isWide ? 'flex flex-col gap-1' : 'grid grid-cols-[minmax(0,152px)_minmax(0,1fr)] gap-x-4'}>
      <dt className="text-xs leading-5 font-medium text-muted-foreground">{label}</dt>
      <dd className="flex min-w-0 flex-col gap-1 leading-5">
        {values.map((value, index) => (
          // Nothing in a list has a state of its own.
          // eslint-disable-next-line react/no-array-index-key
          <Value key={index} value={value} />
        ))}
      </dd>
    </div>
  );
}

interface DetailListProps {
  description?: string | undefined;
  items: readonly DescriptionItem[];
  qaId?: string;
}

/**
 * Labels are the React keys, so two items of one list must not share a label.
 */
export const DetailList = ({ description, items, qaId }: DetailListProps) => (
  <div data-qa-id={qaId} className="on-tint flex flex-col gap-1.5 px-4 py-3 text-sm">
    {description && <p>{description}</p>}
    <dl className="flex flex-col gap-1.5">
      {items.map((item) => (
        <DetailItem key={item.label} item={item} />
      ))}
    </dl>
  </div>
);
