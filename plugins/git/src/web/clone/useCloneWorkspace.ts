import type { DomainObjectHandle } from '@vorn/kernel';
import type { NewFolderFormProps } from '@vorn/plugin-work-sessions/contracts';
import { useRef } from 'react';
import type { cloneObject, CloneSource } from '../../contracts';

/** How the form for a new folder clones into it, and stops. */
export function useCloneWorkspace(handle: DomainObjectHandle<typeof cloneObject> | undefined) {
  const running = useRef<string>(undefined);
  return (source: CloneSource): Pick<NewFolderFormProps, 'create' | 'cancel'> => ({
    async create(folder) {
      if (!handle) throw new Error("Git isn't available.");
      const requestId = crypto.randomUUID();
      running.current = requestId;
      return handle.methods.cloneWorkspace({ source, ...folder, requestId });
    },
    cancel() {
      // The form shows what becomes of the clone.
      if (running.current) handle?.methods.cancel({ requestId: running.current }).catch(() => {});
    },
  });
}
