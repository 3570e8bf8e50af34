/*
 * Turns contributed resource actions into the grouped list a menu shows for one target.
 * Contributions that apply are bound to that target, then sorted, then dealt out to the groups in
 * their fixed order. Nothing is kept between calls, so another target needs a new list.
 */
import type { ContributionOf } from '@vorn/kernel';
import { RESOURCE_ACTION_GROUPS, type resourceActionPoint, type ResourceActionGroupId } from './points';
import type { Choice, ResourceTarget } from './views';

export interface ResourceAction {
  /** The contribution's key. */
  key: string;
  id: string;
  title: string;
  choices?: readonly Choice[];
  run(choiceId?: string): void | Promise<void>;
}

export interface ResourceActionGroup {
  group: ResourceActionGroupId;
  actions: ResourceAction[];
}

type ResourceActionContribution = ContributionOf<typeof resourceActionPoint>;

/** The actions that apply to a target, as menus show them. An action that fails to tell is left out. */
export function groupResourceActions(
  contributions: readonly ResourceActionContribution[],
  target: ResourceTarget,
): ResourceActionGroup[] {
  const offered = contributions.flatMap(({ metadata, ...contribution }) => {
    const action = actionFor({ metadata, ...contribution }, target);
    return action ? [{ action, metadata }] : [];
  });
  // The sort is stable: orders 5, 0, 0 give the second, the third, then the first contribution.
  const ordered = offered.toSorted((one, other) => one.metadata.order - other.metadata.order);
  return RESOURCE_ACTION_GROUPS.flatMap((group) => {
    const actions = ordered.filter(({ metadata }) => metadata.group === group).map(({ action }) => action);
    return actions.length > 0 ? [{ group, actions }] : [];
  });
}

function actionFor(
  { key, id, metadata, implementation }: ResourceActionContribution,
  target: ResourceTarget,
): ResourceAction | undefined {
  if (!implementation) return undefined;
  try {
    // Only an explicit false excludes the action; without `appliesTo` it applies to every target.
    if (implementation.appliesTo?.(target) === false) return undefined;
    const choices = implementation.choices?.(target);
    // An empty list of choices drops the action, while no list at all leaves it as a plain one.
    if (choices?.length === 0) return undefined;
    return {
      key,
      id,
      title: implementation.title?.() ?? metadata.title,
      ...(choices && { choices }),
      // Called after the `try` has ended, so its errors reach the caller.
      run: (choiceId) => implementation.run(target, choiceId),
    };
  } catch {
    return undefined;
  }
}

export function singleResource({ resources }: ResourceTarget): ResourceTarget['resources'][number] | undefined {
  return resources.length === 1 ? resources[0] : undefined;
}
