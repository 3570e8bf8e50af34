import { Autocomplete as AutocompletePrimitive } from '@base-ui/react/autocomplete';

/**
 * A field for free text, with suggestions. It takes the parts of a `Combobox`, which in turn lets nobody leave with a text
 * that is none of its choices.
 */
export const Autocomplete = AutocompletePrimitive.Root;
