import { useDomainState } from '@vorn/kernel/react';
import { Spinner, toast } from '@vorn/ui';
import { useEffect, useState } from 'react';
import { localModelsObject, modelServerObject } from '../../contracts';
import { localModelDisplayName } from '../client/modelRecords';

const TOAST_ID = 'local-model-loading';

/** Small models load faster than anyone reads. */
const DELAY_MS = 300;

/** What the model is called that is being loaded. */
function useLoadingModelName(): string | undefined {
  const id = useDomainState(modelServerObject, ({ status }) =>
    status.status === 'loading-model' ? status.modelId : undefined,
  );
  const models = useDomainState(localModelsObject, (state) => state.models);
  const model = id === undefined ? undefined : models?.find((one) => one.id === id);
  return model ? localModelDisplayName(model) : id;
}

/** Tells in every view that a local model loads. Once closed, it stays away until the next one does. */
export function ModelLoadingToast() {
  const name = useLoadingModelName();
  const isLoading = name !== undefined;
  const [phase, setPhase] = useState<'shown' | 'closed'>();

  useEffect(() => {
    if (!isLoading) return;
    const timer = setTimeout(() => setPhase('shown'), DELAY_MS);
    return () => {
      clearTimeout(timer);
      setPhase(undefined);
    };
  }, [isLoading]);

  useEffect(() => {
    if (phase !== 'shown') return;
    toast('Loading model...', {
      id: TOAST_ID,
      description: name,
      // The host gives its own kind for loading no close button.
      icon: <Spinner />,
      closeButton: true,
      duration: Infinity,
      // Also called when the toast is taken away below.
      onDismiss: () => setPhase((current) => (current === 'shown' ? 'closed' : current)),
    });
  }, [phase, name]);
  useEffect(() => {
    if (phase === 'shown') return () => void toast.dismiss(TOAST_ID);
  }, [phase]);
  return null;
}
