import { KernelError, type PluginSdk, requireObject } from '@vorn/kernel';
import { useDomainState } from '@vorn/kernel/react';
import type { ModelSourceImplementation } from '@vorn/plugin-chat/contracts';
import { useMemo } from 'react';
import { localModelsObject, modelServerObject } from '../../contracts';
import { normalizeModelServerStatus } from './normalizeModelServerStatus';

const State: ModelSourceImplementation['State'] = ({ children }) => {
  const server = useDomainState(modelServerObject, ({ status }) => status);
  const models = useDomainState(localModelsObject, (state) => state.models);
  const formerNames = useDomainState(localModelsObject, (state) => state.formerNames);
  const state = useMemo(() => {
    if (server === undefined || models === undefined) return { status: null, pending: true };
    return {
      status: normalizeModelServerStatus(server)?.status ?? null,
      modelIds: models.flatMap(({ id, available }) => (available ? id : [])),
      modelNames: { ...formerNames, ...Object.fromEntries(models.map(({ id, name }) => [id, name])) },
      pending: false,
    };
  }, [server, models, formerNames]);
  return children(state);
};

function serverOf(domainObjects: PluginSdk['domainObjects']) {
  const server = requireObject(domainObjects, modelServerObject, 'The Local Model Server is unavailable.');
  return server;
}

/** The Local Model Server, as the chat's model selector shows and starts it. */
export const createLocalModelSource = ({
  domainObjects,
}: Pick<PluginSdk, 'domainObjects'>): ModelSourceImplementation => ({
  State,
  async start() {
    await serverOf(domainObjects).methods.connect();
  },
  // The server loads the model when the agent asks for it. The prompt stands in the open session meanwhile, where it
  // can be stopped. Here it is only kept from going elsewhere.
  async prepare() {
    if (serverOf(domainObjects).getState().status.status === 'disconnected') {
      throw new KernelError('BUSINESS', 'The Local Model Server is switched off.');
    }
  },
});
