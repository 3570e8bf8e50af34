/*
 * Holds the state of one custom provider form and submits it once it passes the checks. Values,
 * problems, the key's flag and the open section are separate states, and the returned object hands
 * them out with their setters. `submit` either passes on a finished provider or records a single
 * problem.
 */
import type { CustomAiProvider } from '@vorn/plugin-core/contracts';
import { useState } from 'react';
import { customProviderId } from '../rules/customProviderRules';
import {
  checkCustomProvider,
  type CustomProviderForm,
  emptyForm,
  type FormPlace,
  formFromCustomProvider,
} from './customProviderForm';

interface CustomProviderFormOptions {
  /** The provider to edit; without one, a new one is made. */
  existing: CustomAiProvider | undefined;
  /** The ids that are taken. */
  blockedIds: readonly string[];
  onSubmit: (provider: CustomAiProvider) => void;
}

/** What the person has filled in, and what is wrong with it. */
export function useCustomProviderForm({ existing, blockedIds, onSubmit }: CustomProviderFormOptions) {
  // Read on mount only: another `existing` later on does not refill the form, so each provider
  // needs a mount of its own.
  const [form, setForm] = useState(() => (existing ? formFromCustomProvider(existing) : emptyForm));
  const [isKeyTouched, setKeyTouched] = useState(false);
  const [isAdvancedOpen, setAdvancedOpen] = useState(form.headers.length > 0);
  const [problems, setProblems] = useState<Partial<Record<FormPlace, string | undefined>>>({});
  return {
    isEditing: existing !== undefined,
    form,
    isKeyTouched,
    isAdvancedOpen,
    problems,
    setKeyTouched,
    setAdvancedOpen,
    // Merges into the latest form, so two changes within one event both survive.
    change: (changed: Partial<CustomProviderForm>) => setForm((before) => ({ ...before, ...changed })),
    setProblem: (place: FormPlace) => (message: string | undefined) =>
      setProblems((before) => ({ ...before, [place]: message })),
    submit() {
      // An edited provider keeps its id even when renamed; only a new one has its id made from the
      // name.
      const result = checkCustomProvider(
        form,
        existing?.aiProviderId ?? customProviderId(form.name, blockedIds),
        isKeyTouched ? form.apiKey.trim() : undefined,
      );
      if ('provider' in result) {
        setProblems({});
        onSubmit(result.provider);
        return;
      }
      // Replaces all former problems, so that just the newest is shown.
      setProblems({ [result.place]: result.message });
      // The message stands inside the section and would be hidden while that is closed.
      if (result.place === 'header') setAdvancedOpen(true);
    },
  };
}

export type CustomProviderFormState = ReturnType<typeof useCustomProviderForm>;
