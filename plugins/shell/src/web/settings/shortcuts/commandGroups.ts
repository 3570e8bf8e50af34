/*
 * Arranges commands for display: commands that share a deed are reduced to the first, those
 * without keys are dropped, and the rest are sorted and then grouped by category.
 */
import type { CommandMetadata } from '@vorn/kernel';
import { deedOf } from '@vorn/kernel/keys';
import { groupBy } from '../../groupBy';

interface Groupable {
  metadata: Pick<CommandMetadata, 'title' | 'category' | 'order' | 'keybinding'>;
}

export interface CommandGroup<Command> {
  name: string;
  commands: readonly Command[];
}

const FIRST_CATEGORIES = ['Tabs', 'Sessions', 'Composer', 'Terminal', 'App'];

/**
 * `Tabs` gives 0 and `App` gives 4. Any category not in the list gives 5, so those come last, in
 * order of their names.
 */
const rankOf = (category: string) => {
  const index = FIRST_CATEGORIES.indexOf(category);
  return index < 0 ? FIRST_CATEGORIES.length : index;
};

/**
 * A command without an order goes behind those that have one. Equal places keep the order they
 * came in, as `toSorted` is stable.
 */
const placeOf = ({ metadata }: Groupable) => metadata.order ?? Number.MAX_SAFE_INTEGER;

/** What people know as one command has one row. */
export const oneForEachDeed = <Command extends Groupable>(commands: readonly Command[]): Command[] =>
  [...groupBy(commands, deedOf).values()].flatMap(([first]) => first ?? []);

/** The commands that have keys, as people find them again: by category, in the order of each. */
export function groupCommandsByCategory<Command extends Groupable>(
  commands: readonly Command[],
): CommandGroup<Command>[] {
  const bindable = oneForEachDeed(commands)
    .filter(({ metadata }) => metadata.keybinding !== undefined)
    .toSorted((one, other) => placeOf(one) - placeOf(other));
  return [...groupBy(bindable, ({ metadata }) => metadata.category ?? 'Other')]
    .map(([name, members]) => ({ name, commands: members }))
    .toSorted((one, other) => rankOf(one.name) - rankOf(other.name) || one.name.localeCompare(other.name));
}
