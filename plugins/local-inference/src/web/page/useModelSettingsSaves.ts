import { messageOf } from '@vorn/kernel';
import { useRef } from 'react';
import { useLocalInferenceMutation } from '../client/localInferenceQueries';
import { useLocalInferenceClient } from '../client/useLocalInferenceClient';
import type { SettingsChange } from '../model-settings/LocalModelSettings';

/**
 * Saves changes of models' settings one after the other. Each goes on from what is stored by then, so that one that was
 * refused takes no other along. Answers why a change could not be saved.
 */
export function useModelSettingsSaves(): (id: string, change: SettingsChange) => Promise<string | undefined> {
  const client = useLocalInferenceClient();
  const { mutateAsync: update } = useLocalInferenceMutation('updateModel', ['listModels', 'status']);
  const last = useRef<Promise<unknown>>(Promise.resolve());
  return (id, change) => {
    const save = async () => {
      try {
        const stored = (await client.listModels()).find((model) => model.id === id);
        await update({ id, settings: change(stored?.settings ?? {}) });
        return undefined;
      } catch (error) {
        return messageOf(error);
      }
    };
    const saved = last.current.then(save);
    last.current = saved;
    return saved;
  };
}
