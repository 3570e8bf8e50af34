/*
 * Moves the approval mode and the favourite models from the window's storage into their domain
 * objects. The old values are read once per call; each is then held until `track` announces its
 * object, and the matching method is called. A flag for each setting is stored after its calls
 * have succeeded, and the two settings succeed or fail independently. Storage that is missing or
 * throws reads as empty, so nothing is taken over then.
 */
import { isRecord, type PluginSdk } from '@vorn/kernel';
import { type ApprovalMode, autoApproveObject } from '@vorn/plugin-chat/contracts';
import { modelKey, type ModelRef, modelsObject } from '@vorn/plugin-core/contracts';

const AUTO_APPROVE = 'vorn-ui:auto-approve';
const FAVORITES = 'vorn-ui.model-favorites:v1';
const AUTO_APPROVE_DONE = 'vorn.chat.legacy-auto-approve-handed-over';
const FAVORITES_DONE = 'vorn.chat.legacy-model-favorites-handed-over';
const MAX_FAVORITES = 500;

type WindowStorage = Pick<Storage, 'getItem' | 'setItem'>;

/** The window's storage may be closed to us. */
function attempt<Value>(access: () => Value): Value | undefined {
  try {
    return access();
  } catch {
    return undefined;
  }
}

const isText = (value: unknown): value is string => typeof value === 'string' && value !== '';

function favoritesOf(text: string | null | undefined): ModelRef[] {
  // Missing and empty text count as an empty list, and text that doesn't parse gives undefined,
  // which the array check turns into no favourites.
  const list = attempt(() => JSON.parse(text || '[]') as unknown);
  if (!Array.isArray(list)) return [];
  const favorites = list.flatMap((entry: unknown) =>
    isRecord(entry) && isText(entry.providerID) && isText(entry.modelID)
      ? [{ aiProviderId: entry.providerID, modelId: entry.modelID }]
      : [],
  );
  // The limit comes after the filter, so damaged entries don't use up places.
  return favorites.slice(0, MAX_FAVORITES);
}

/**
 * Earlier versions kept the approval mode and the favourite models in the window's storage. They are taken over once;
 * what fails is tried again when its domain object is provided anew, or at the next start.
 */
export function handOverLegacyChatSettings(
  { domainObjects }: PluginSdk,
  storage: WindowStorage | undefined = attempt(() => window.localStorage),
): void {
  const read = (key: string) => attempt(() => storage?.getItem(key));
  const once = (flag: string, handOver: () => Promise<unknown>) => {
    let isRunning = false;
    return () => {
      // The flag is read anew on each run, so an object that is provided again after a success
      // starts nothing.
      if (isRunning || read(flag)) return;
      isRunning = true;
      handOver()
        .then(
          () => attempt(() => storage?.setItem(flag, '1')),
          () => {},
        )
        .finally(() => (isRunning = false));
    };
  };

  const approval = read(AUTO_APPROVE_DONE) ? undefined : read(AUTO_APPROVE);
  // A key that was never written reads as null. Without this check, a window without the old
  // setting would be switched to manual.
  if (typeof approval === 'string') {
    const mode: ApprovalMode = approval === 'true' ? 'auto' : 'manual';
    domainObjects.track(autoApproveObject, {
      added: ({ methods }) => once(AUTO_APPROVE_DONE, () => methods.setMode({ mode }))(),
      removed: () => {},
    });
  }

  const favorites = read(FAVORITES_DONE) ? [] : favoritesOf(read(FAVORITES));
  if (favorites.length === 0) return;
  domainObjects.track(modelsObject, {
    added: ({ methods, getState }) =>
      once(FAVORITES_DONE, async () => {
        // Favourites that the object already has are skipped, so a new try after a partial failure
        // need not repeat those that came through.
        const known = new Set(getState().preferences.favorites.map(modelKey));
        // One call is awaited before the next. The first that fails ends the loop and leaves the
        // flag unset.
        for (const favorite of favorites)
          if (!known.has(modelKey(favorite))) await methods.setFavorite({ ...favorite, favorite: true });
      })(),
    removed: () => {},
  });
}
