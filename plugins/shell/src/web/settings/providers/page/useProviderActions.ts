/*
 * Gathers the calls that the provider settings make to the models object, and keeps their errors
 * and progress. Connecting, disconnecting and saving go through change, which counts the running
 * calls, files a failure under its kind and answers true or false. The OAuth calls bypass it and
 * reject instead, so their caller has to handle failures. If the state is not ready, the hook asks
 * for one refresh by itself; further tries come through reload.
 */
import { kernelClipboardObject, KernelError, logFailure, messageOf } from '@vorn/kernel';
import { useDomainObject, useDomainState, useSdk } from '@vorn/kernel/react';
import { openLink } from '@vorn/plugin-shell/contracts';
import { type CustomAiProvider, modelsObject } from '@vorn/plugin-core/contracts';
import { useEffect, useRef, useState } from 'react';
import type { PromptValues } from '../rules/signInMethods';

type ChangeKind = 'connect' | 'disconnect' | 'save';
type Errors = Partial<Record<ChangeKind | 'load', string>>;

/**
 * A failure without a message is turned into a string instead, as an empty text would show
 * nothing.
 */
const textOf = (failure: unknown) => messageOf(failure) || String(failure);
/**
 * No answers become undefined, so the callers leave the property out of the request altogether.
 */
const unlessEmpty = (values: PromptValues) => (Object.keys(values).length > 0 ? { ...values } : undefined);

/** What the page of the AI providers does, and how the last of it went. */
export function useProviderActions() {
  const models = useDomainObject(modelsObject);
  const isReady = useDomainState(modelsObject, ({ ready }) => ready) ?? false;
  const sdk = useSdk();
  const clipboard = useDomainObject(kernelClipboardObject);
  const [errors, setErrors] = useState<Errors>({});
  // A count, not a flag: with two changes under way it is 2, and the first to finish leaves 1, so
  // pending stays true.
  const [pendingCount, setPendingCount] = useState(0);
  const [isRefreshing, setRefreshing] = useState(false);

  // Builds on the previous errors, so several calls before the next render keep each other's
  // entries.
  const setError = (kind: keyof Errors, message: string | undefined) =>
    setErrors((before) => ({ ...before, [kind]: message }));

  const reload = async () => {
    if (!models) return;
    setRefreshing(true);
    setError('load', undefined);
    await models.methods.refresh().catch((failure: unknown) => setError('load', textOf(failure)));
    setRefreshing(false);
  };
  // The effect below has no dependency list and runs after each render. This ref limits it to one
  // automatic refresh, so a failing one does not repeat with every error it sets.
  const hasLoaded = useRef(false);
  useEffect(() => {
    if (!models || isReady || hasLoaded.current) return;
    hasLoaded.current = true;
    void reload();
  });

  // Thrown inside the try of change, this becomes an ordinary error on the page; in the OAuth
  // functions it rejects their promise.
  const available = () => {
    if (!models) throw new KernelError('UNAVAILABLE', "Vorn isn't available.");
    return models.methods;
  };
  /** Answers whether it succeeded; what went wrong shows in the errors. */
  const change = async (kind: ChangeKind, make: (methods: ReturnType<typeof available>) => Promise<void>) => {
    setPendingCount((count) => count + 1);
    setError(kind, undefined);
    try {
      await make(available());
      // One success clears the errors of all kinds, those of loading included.
      setErrors({});
      return true;
    } catch (failure) {
      setError(kind, textOf(failure));
      return false;
    } finally {
      setPendingCount((count) => count - 1);
    }
  };

  // Before the first refresh has begun there is neither readiness nor an error, and the result
  // below counts that as loading, not as failed.
  const loadFailed = !isReady && errors.load !== undefined;
  return {
    available: models !== undefined,
    loading: !isReady && (isRefreshing || errors.load === undefined),
    loadFailed,
    pending: pendingCount > 0,
    error: errors.connect ?? errors.disconnect ?? errors.save ?? errors.load,
    connectError: errors.connect,
    disconnectError: errors.disconnect,
    saveError: errors.save,
    reload,
    connect: (aiProviderId: string, apiKey: string, answers: PromptValues = {}) => {
      const metadata = unlessEmpty(answers);
      return change('connect', (methods) =>
        methods.connectAiProvider({ aiProviderId, apiKey, ...(metadata && { metadata }) }),
      );
    },
    disconnect: (aiProviderId: string) =>
      change('disconnect', (methods) => methods.disconnectAiProvider({ aiProviderId })),
    saveCustom: (provider: CustomAiProvider) => change('save', (methods) => methods.saveCustomAiProvider(provider)),
    authorizeOAuth: async (aiProviderId: string, method: number, answers: PromptValues) => {
      const inputs = unlessEmpty(answers);
      return available().authorizeAiProviderOAuth({ aiProviderId, method, ...(inputs && { inputs }) });
    },
    completeOAuth: async (aiProviderId: string, method: number, code?: string) => {
      // The code is passed on only if there is one; without it the request holds just the provider
      // and the method.
      await available().completeAiProviderOAuth({ aiProviderId, method, ...(code && { code }) });
      setErrors({});
    },
    // Nobody waits for that sign-in any more.
    cancelOAuth: (aiProviderId: string) => void models?.methods.cancelAiProviderOAuth({ aiProviderId }).catch(() => {}),
    openExternal: (url: string) => void openLink(sdk, url),
    copyText: (text: string) => void clipboard?.methods.writeText({ text }).catch(logFailure(sdk, 'Could not copy')),
    resetConnect: () => setError('connect', undefined),
    resetSave: () => setError('save', undefined),
  };
}

export type ProviderActions = ReturnType<typeof useProviderActions>;
