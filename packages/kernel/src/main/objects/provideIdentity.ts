/*
 * Combines the winning identity provider and the linked account sources into one state, which says
 * signed out until the first report from either extension point. Such a report first adjusts the
 * subscriptions to the sources and then reads the accounts; a report from a source only leads to
 * the reading. The state is set, and "changed" emitted, just when the result differs.
 */
import {
  Account,
  kernelIdentityObject,
  kernelIdentityProviderPoint,
  kernelLinkedAccountPoint,
  type AccountSource,
  type IdentityRecord,
  type IdentityState,
} from '../../builtin/identity';
import type { KernelCore } from '../../core/types';
import type { DomainObjectProvider } from '../../domain-objects/types';

/** Provides `kernel/identity` from the accounts that plugins know of. */
export function provideIdentity({
  extensions,
  kernelSdk: { domainObjects, logger },
}: Pick<KernelCore, 'extensions' | 'kernelSdk'>): DomainObjectProvider<typeof kernelIdentityObject> {
  const signedOut: IdentityState = { primary: null, linked: [] };
  const provider = domainObjects.provide(kernelIdentityObject, () => ({ initialState: signedOut, methods: {} }));
  /** What ends the subscription to each source, by the key of its contribution. */
  const followed = new Map<string, { source: AccountSource; end: () => void }>();

  const readAccount = ({ key, implementation }: { key: string; implementation?: AccountSource }) => {
    // A source that throws or gives malformed data is caught here, so the others are still read.
    try {
      const account = implementation?.current() ?? null;
      // The source is written last, so it is the contribution's key whatever the account itself
      // carries.
      return account && { ...Account.parse(account), source: key };
    } catch (error) {
      logger.error(`Account from "${key}" is invalid; treating it as signed out`, error);
      return null;
    }
  };

  const sources = () => ({
    primary: extensions.exclusive(kernelIdentityProviderPoint).winner,
    linked: extensions.list(kernelLinkedAccountPoint),
  });

  const refresh = () => {
    const { primary, linked } = sources();
    const next: IdentityState = {
      primary: primary ? readAccount(primary) : null,
      linked: linked.map(readAccount).filter((account): account is IdentityRecord => account !== null),
    };
    // The JSON texts are compared, so linked accounts in another order count as a change too.
    if (JSON.stringify(next) === JSON.stringify(provider.state)) return;
    provider.setState(next);
    provider.emit('changed', {});
  };

  const follow = (key: string, source: AccountSource) => {
    let end = () => {};
    try {
      end = source.subscribe(refresh);
    } catch (error) {
      logger.error(`Could not follow the account from "${key}"`, error);
    }
    // The entry is kept even if subscribing failed, with an end that does nothing. The account is
    // still read at each refresh, but subscribing isn't tried again while the same source stays.
    followed.set(key, { source, end });
  };

  const followSources = () => {
    const { primary, linked } = sources();
    const wanted = new Map<string, AccountSource>();
    for (const { key, implementation } of [...(primary ? [primary] : []), ...linked]) {
      if (implementation) wanted.set(key, implementation);
    }
    for (const [key, { source, end }] of followed) {
      // A key whose implementation was replaced is ended like one that is gone, and the loop below
      // then follows the new source.
      if (wanted.get(key) === source) continue;
      followed.delete(key);
      end();
    }
    for (const [key, source] of wanted) if (!followed.has(key)) follow(key, source);
    refresh();
  };

  const points = [kernelIdentityProviderPoint.id, kernelLinkedAccountPoint.id];
  extensions.subscribe((pointId) => {
    if (points.includes(pointId)) followSources();
  });
  return provider;
}
