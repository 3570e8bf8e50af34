import { KernelError, type PluginSdk } from '@vorn/kernel';
import { useDomainState } from '@vorn/kernel/react';
import type { ModelSourceImplementation } from '@vorn/plugin-chat/contracts';
import { useMemo } from 'react';
import { localModelsObject, modelServerObject } from '../../contracts';
import { normalizeModelServerStatus } from './normalizeModelServerStatus';

const State: ModelSourceImplementation['State'] = ({ children }) => {
  const server = useDomainState(modelServerObject, ({ status }) => status);
  // As one text, so that the same models sent again are no change.
  const available = useDomainState(localModelsObject, ({ models }) =>
    models.flatMap((model) => (model.available ? model.id : [])).join('\n'),
  );
  const state = useMemo(() => {
    if (server === undefined || available === undefined) return { status: null, pending: true };
    const status = normalizeModelServerStatus(server)?.status ?? null;
    return { status, modelIds: available === '' ? [] : available.split('\n'), pending: false };
  }, [server, available]);
  return children(state);
};

/** The Local Model Server, as the chat's model selector shows and starts it. */
export const createLocalModelSource = ({
  domainObjects,
}: Pick<PluginSdk, 'domainObjects'>): ModelSourceImplementation => ({
  State,
  async start() {
    const server = domainObjects.get(modelServerObject);
    if (!server) throw new KernelError('UNAVAILABLE', 'The Local Model Server is unavailable.');
    await server.methods.connect();
  },
  // The server loads the model when the agent asks for it. The prompt stands in the open session meanwhile, where it
  // can be stopped.
  async prepare() {},
});
