import type { DomainObjectContext, StateOf } from '@vorn/kernel';
import { accountObject, aiProviderPoint, type modelsObject, serverObject } from '../../../contracts';

type Context = Pick<DomainObjectContext<typeof modelsObject>, 'domainObjects' | 'extensions'>;

/** The ids of the providers that plugins bring along, in order. */
export function contributedProviderIds({ extensions }: Pick<Context, 'extensions'>): string[] {
  return extensions
    .list(aiProviderPoint)
    .map(({ metadata }) => metadata.aiProviderId)
    .sort();
}

/** Tells when the agent server becomes ready. */
export function followServer({ domainObjects }: Context, onReady: () => void): void {
  domainObjects.track(serverObject, {
    added(server) {
      let { status } = server.getState();
      if (status === 'ready') onReady();
      server.subscribe((state) => {
        const becameReady = state.status === 'ready' && status !== 'ready';
        status = state.status;
        if (becameReady) onReady();
      });
    },
  });
}

/** Tells when the user signs in or out or works for another organisation: the gateway then offers other models. */
export function followAccount({ domainObjects }: Context, onChange: () => void): void {
  let known: { signedIn: boolean | null; organizationId: string | null } | undefined;
  const look = ({ signedIn, profile }: StateOf<typeof accountObject>) => {
    const organizationId = profile ? profile.currentOrgId : (known?.organizationId ?? null);
    const changed = known && (known.signedIn !== signedIn || known.organizationId !== organizationId);
    known = { signedIn, organizationId };
    if (changed) onChange();
  };
  domainObjects.track(accountObject, {
    added(account) {
      look(account.getState());
      account.subscribe(look);
    },
  });
}

/** Tells when plugins bring other providers than before. */
export function followContributedProviders(context: Context, onChange: () => void): void {
  let known = contributedProviderIds(context).join(' ');
  context.extensions.subscribe(aiProviderPoint, () => {
    const ids = contributedProviderIds(context).join(' ');
    if (ids === known) return;
    known = ids;
    onChange();
  });
}
