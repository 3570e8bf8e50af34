export { useCommandChord, useCommandChords } from './chordHooks';
export { useContextKey, useContributions, useExclusiveContribution, useWhenClauses } from './contributionHooks';
export { ContributionView } from './ContributionView';
export { useDomainObject, useDomainState } from './domainObjectHooks';
export { useObjectRefDrag, useObjectRefDrop, type ObjectRefDropOptions } from './dragHooks';
export { KernelProvider, useKernel, useSdk } from './KernelProvider';
export { lateView, type LateView } from './lateView';
export { hasAcceptedObjectRefs, readObjectRefs, writeObjectRefs } from './objectRefs';
export { useSyncedValue, type Equality } from './useSyncedValue';
