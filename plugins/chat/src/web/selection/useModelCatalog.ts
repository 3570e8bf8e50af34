/*
 * Joins the models state with the account facts into one catalogue, and asks for fresh gateway
 * details once gateway models are in it. Until the models state is ready there is no catalogue,
 * and a problem is passed on only for that time.
 */
import { useDomainObject, useDomainState } from '@vorn/kernel/react';
import { accountObject, modelsObject, type ModelsState } from '@vorn/plugin-core/contracts';
import { useEffect, useMemo } from 'react';
import { accountFacts, buildModelCatalog, isGatewayModel } from './modelCatalog';

const wholeState = (state: ModelsState) => state;

/** The models that can be chosen now, and what the person chose before. */
export function useModelCatalog() {
  const handle = useDomainObject(modelsObject);
  const state = useDomainState(modelsObject, wholeState);
  // accountFacts makes a new object at each call, so its fields are compared instead.
  const account = useDomainState(
    accountObject,
    accountFacts,
    (one, other) =>
      one.connection === other.connection && one.profile === other.profile && one.signInExpired === other.signInExpired,
  );
  const catalog = useMemo(() => (state?.ready ? buildModelCatalog(state, account) : undefined), [state, account]);

  // The effect depends on this boolean, not on the catalogue: a refresh that changes the models
  // would otherwise start the next one.
  const hasGateway = catalog?.models.some(isGatewayModel) ?? false;
  useEffect(() => {
    // What is known of the models holds until the next time.
    if (hasGateway) handle?.methods.refreshGatewayCatalog().catch(() => {});
  }, [handle, hasGateway]);

  return {
    catalog,
    handle,
    preferences: state?.preferences,
    isPending: !state?.ready,
    problem: state?.ready ? undefined : state?.problem,
    isFollowingAccount: state?.followingAccount ?? false,
  };
}
