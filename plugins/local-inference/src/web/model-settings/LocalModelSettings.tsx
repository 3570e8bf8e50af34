/*
 * Edits the settings of one model in three tabs and saves each change by itself. A change is a
 * function from the stored record to a new one, so the same function updates the local copy and
 * goes to onSave. Sliders and the switch change the local copy first and then save, while the
 * extra flags change it only after the save was accepted. The counts on the tabs are taken from
 * that local copy.
 */
import { FieldError, mergeClasses, Switch, Tabs, TabsContent, TabsList, TabsTrigger, Textarea } from '@vorn/ui';
import { useId, useState } from 'react';
import {
  formatLlamaFlags,
  type LaunchRecipe,
  type LocalModel,
  type ModelSettings,
  parseLlamaFlags,
} from '../../contracts';
import { localModelDisplayName } from '../client/modelRecords';
import { generalFields, type NumberField, samplingFields } from './numberFields';
import { SettingSliderField } from './SettingSliderField';

/** Changes a record that is stored. */
export type SettingsChange = (stored: ModelSettings) => ModelSettings;

/**
 * The settings are read from the model when the component mounts. To show another model, the
 * parent has to mount it anew, for instance with a key.
 */
interface LocalModelSettingsProps {
  model: LocalModel;
  /** Saves a change, and answers why that failed. */
  onSave: (change: SettingsChange) => Promise<string | undefined>;
}

/**
 * Takes the old entry out first, so undefined removes a setting instead of storing it as
 * undefined. For example, llamaFlags set to undefined turns { includeVornContext: true,
 * llamaFlags: {...} } into { includeVornContext: true }. The other settings pass through
 * untouched.
 */
const withSetting =
  <Name extends keyof ModelSettings>(name: Name, value: ModelSettings[Name] | undefined): SettingsChange =>
  ({ [name]: _before, ...others }) =>
    value === undefined ? others : { ...others, [name]: value };

/**
 * Counts whatever is set, 0 and false included; only undefined counts as not customized.
 */
const countSet = (settings: ModelSettings, fields: readonly NumberField[]) =>
  fields.filter(({ setting }) => settings[setting] !== undefined).length;

/**
 * The bare number would say little when read aloud, so the label spells it out: 'Sampling, 2
 * customized'. At 0 the label stands alone.
 */
function LocalModelSettingsTab({ value, label, customized }: { value: string; label: string; customized: number }) {
  return (
    <TabsTrigger
      value={value}
      className="flex-none"
      aria-label={customized > 0 ? `${label}, ${customized} customized` : label}
    >
      {label}
      {customized > 0 && <small className="text-xs text-muted-foreground tabular-nums">{customized}</small>}
    </TabsTrigger>
  );
}

/**
 * Keeps no state of its own. Switching it off stores false and does not remove the setting, since
 * withSetting drops only undefined.
 */
function CodingToolsSwitch({ isOn, onChange }: { isOn: boolean; onChange: (isOn: boolean) => void }) {
  const id = useId();
  return (
    <div className="flex items-start justify-between gap-6">
      <div>
        <label htmlFor={id} className="font-medium">
          Coding tools and instructions
        </label>
        <p className="leading-snug text-pretty text-muted-foreground">
          Off by default for faster local inference. Turn on to give this model the coding instructions and tools
          available in chat.
        </p>
      </div>
      <Switch
        id={id}
        aria-label="Coding tools and instructions"
        className="mt-px"
        checked={isOn}
        onCheckedChange={onChange}
      />
    </div>
  );
}

interface ExtraArgumentsProps {
  /**
   * Its flags are shown for reading and never become part of the text that is edited.
   */
  recipe: LaunchRecipe | undefined;
  initialText: string;
  /**
   * Answers the reason for a refusal, or undefined when the flags were saved.
   */
  onCommit: (flags: ModelSettings['llamaFlags']) => Promise<string | undefined>;
}

/** Flags as on a command line. What is refused stays here, with the reason. */
function ExtraArguments({ recipe, initialText, onCommit }: ExtraArgumentsProps) {
  const id = useId();
  // Takes the initial text once, so a save does not rewrite what was typed.
  const [text, setText] = useState(initialText);
  const [error, setError] = useState<string>();
  const recipeText = recipe ? formatLlamaFlags(recipe.llamaFlags) : '';
  const commit = async () => {
    const parsed = parseLlamaFlags(text);
    // Text that cannot be parsed never reaches onCommit, so the flags saved before stay as they
    // are.
    if (!parsed.ok) return setError(parsed.error);
    // No flags at all are passed as undefined, which removes the setting rather than storing an
    // empty record. A successful save answers undefined and so clears the error.
    setError(await onCommit(Object.keys(parsed.flags).length > 0 ? parsed.flags : undefined));
  };
  return (
    <>
      {recipeText && (
        <div className="grid gap-1.5">
          <span className="font-medium">Recipe Arguments</span>
          <pre className="rounded-md border bg-input-fill px-2.5 py-2 font-mono text-xs wrap-anywhere whitespace-pre-wrap">
            {recipeText}
          </pre>
          <p className="leading-snug text-muted-foreground">
            Applied automatically by {recipe?.title}. Matching flags in Extra Arguments override these values.
          </p>
        </div>
      )}
      <div className="grid gap-1.5">
        <label htmlFor={id} className="font-medium">
          Extra Arguments
        </label>
        <Textarea
          id={id}
          spellCheck={false}
          placeholder={'--n-gpu-layers 99\n--flash-attn on'}
          aria-invalid={error !== undefined}
          className="min-h-18 resize-y font-mono text-xs"
          value={text}
          onChange={({ target }) => {
            setText(target.value);
            // The reason belonged to the old text. The new one is not checked until the field
            // loses focus.
            setError(undefined);
          }}
          onBlur={() => void commit()}
        />
        <FieldError>{error}</FieldError>
        <p className="leading-snug text-muted-foreground">
          Paste llama.cpp flags exactly as you would on the command line. Matching values override the model settings in
          the other tabs; app-managed flags are refused.
        </p>
      </div>
    </>
  );
}

/** How one model runs. Every change is saved at once. */
export function LocalModelSettings({ model, onSave }: LocalModelSettingsProps) {
  const { launchRecipe: recipe } = model;
  // A copy for this view, which later changes of the model prop do not touch.
  const [values, setValues] = useState<ModelSettings>(model.settings ?? {});
  const [error, setError] = useState<string>();

  const commit = async (change: SettingsChange) => {
    // React calls the function with its latest values, so two changes in quick succession do not
    // undo each other here. The controls follow before the save has answered.
    setValues(change);
    setError(undefined);
    setError(await onSave(change));
  };
  // Unlike commit, it waits for the answer, so the count on the Advanced tab leaves out refused
  // flags. The reason goes back to ExtraArguments, which shows it beside the text, and not to the
  // error below the tabs.
  const commitFlags = async (flags: ModelSettings['llamaFlags']) => {
    const change = withSetting('llamaFlags', flags);
    const refusal = await onSave(change);
    if (refusal === undefined) setValues(change);
    return refusal;
  };

  // Starts each slider from the local copy and not from the model, so one that is mounted again
  // after a change of tab shows the latest value.
  const numbers = (fields: readonly NumberField[]) =>
    fields.map((field) => (
      <SettingSliderField
        key={field.setting}
        field={field}
        initialValue={values[field.setting]}
        recipe={recipe}
        onCommit={(value) => void commit(withSetting(field.setting, value))}
      />
    ));
  const panel = mergeClasses('grid gap-4 pt-4');
  return (
    <Tabs defaultValue="general" className="gap-0">
      <TabsList variant="line" aria-label={`${localModelDisplayName(model)} setting groups`} className="-ml-2">
        <LocalModelSettingsTab value="general" label="General" customized={countSet(values, generalFields)} />
        <LocalModelSettingsTab value="sampling" label="Sampling" customized={countSet(values, samplingFields)} />
        <LocalModelSettingsTab
          value="advanced"
          label="Advanced"
          customized={Object.keys(values.llamaFlags ?? {}).length}
        />
      </TabsList>
      {recipe && (
        <p className="pt-4 leading-snug text-pretty text-muted-foreground">
          Defaults from {recipe.title}. Any value you change overrides the recipe.
        </p>
      )}
      <TabsContent value="general" className={panel}>
        <CodingToolsSwitch
          isOn={values.includeVornContext === true}
          onChange={(isOn) => void commit(withSetting('includeVornContext', isOn))}
        />
        {numbers(generalFields)}
      </TabsContent>
      <TabsContent value="sampling" className={panel}>
        {numbers(samplingFields)}
      </TabsContent>
      {/* What was typed and refused must not go with its tab. */}
      <TabsContent
        value="advanced"
        keepMounted
        className={mergeClasses(panel, 'not-data-hidden:grid data-hidden:hidden')}
      >
        <ExtraArguments
          recipe={recipe}
          initialText={formatLlamaFlags(model.settings?.llamaFlags ?? {})}
          onCommit={commitFlags}
        />
      </TabsContent>
      <FieldError className="pt-3">{error}</FieldError>
    </Tabs>
  );
}
