import type { PluginIssue } from '@vorn/kernel';

/** What the inspector can show. An `owner` is a plugin's id or `kernel`, a `flag` the flag's own id. */
export interface EntityRef {
  kind: 'point' | 'domain' | 'objectType' | 'contextKey' | 'flag' | 'owner';
  id: string;
}

export interface CodeValue {
  code: string;
  /** What the value opens. */
  link?: EntityRef;
  note?: string;
  /** A list that belongs to the value. */
  items?: readonly string[];
}

export type DescriptionValue = CodeValue | { text: string } | { block: string };

export interface DescriptionItem {
  label: string;
  values: readonly DescriptionValue[];
}

export const isSameRef = (one: EntityRef, other: EntityRef) => one.kind === other.kind && one.id === other.id;

const linked =
  (kind: EntityRef['kind']) =>
  (id: string, more: Omit<CodeValue, 'code' | 'link'> = {}): CodeValue => ({ code: id, link: { kind, id }, ...more });

export const pointValue = linked('point');
export const domainValue = linked('domain');
export const objectTypeValue = linked('objectType');
export const contextKeyValue = linked('contextKey');
export const flagValue = linked('flag');
export const pluginValue = linked('owner');

/** The items that say something. */
export const itemsOf = (items: readonly (DescriptionItem | false | undefined)[]): DescriptionItem[] =>
  items.filter((item): item is DescriptionItem => Boolean(item && item.values.length > 0));

export const onOrOff = (value: boolean) => (value ? 'on' : 'off');

export const issueText = ({ severity, message }: PluginIssue) =>
  `${severity === 'error' ? 'Error' : 'Warning'}: ${message}`;
