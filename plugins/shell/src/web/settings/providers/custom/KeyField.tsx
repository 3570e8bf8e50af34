/*
 * Edits the API key of a custom provider together with a flag that tells a blank field left alone
 * from a blank field that means removal. Typing and the button below the field both report text
 * and flag in one call, and the badge, the help text and the button are derived from what comes
 * back as props.
 */
import { Badge, Button, Field, FieldDescription, FieldLabel, mergeClasses } from '@vorn/ui';
import { useId } from 'react';
import { ApiKeyField } from '../sign-in/ApiKeyField';

interface KeyFieldProps {
  isEditing: boolean;
  value: string;
  isTouched: boolean;
  /**
   * Typing reports `true` only while some text remains. The button reports an empty text: with
   * `true` it asks for removal and drops anything typed, with `false` it takes that back.
   */
  onChange: (value: string, isTouched: boolean) => void;
}

/** A key that is left alone stays as it is stored. */
export function KeyField({ isEditing, value, isTouched, onChange }: KeyFieldProps) {
  const id = useId();
  // While editing, `('', true)` is a removal, `('', false)` keeps the stored key and `('abc',
  // true)` is a new key. Emptying the field by hand gives `('', false)`, so only the button leads
  // to a removal.
  const isRemoval = isEditing && isTouched && !value.trim();
  const help = isRemoval
    ? 'Any stored key will be removed when you save.'
    : isEditing
      ? 'Leave blank to keep the current authentication settings.'
      : 'Only needed when the endpoint requires authentication.';
  return (
    <Field>
      <div className="flex items-center justify-between">
        <FieldLabel htmlFor={id}>API key</FieldLabel>
        <Badge variant={isRemoval ? 'destructive' : 'ghost'} className="-my-1">
          {isRemoval ? 'Removal pending' : isEditing && isTouched ? 'New key' : 'Optional'}
        </Badge>
      </div>
      <ApiKeyField
        id={id}
        describedBy={`${id}-help`}
        value={value}
        placeholder={isEditing ? 'Enter a new API key' : 'Enter an API key'}
        onChange={(text) => onChange(text, text.trim() !== '')}
      />
      <div className="flex items-center justify-between gap-2">
        <FieldDescription id={`${id}-help`}>{help}</FieldDescription>
        {isEditing && (
          <Button
            variant="ghost"
            size="xs"
            className={mergeClasses('-my-1 -mr-2 flex-none', !isRemoval && 'text-destructive-text')}
            onClick={() => onChange('', !isRemoval)}
          >
            {isRemoval ? 'Keep stored key' : 'Remove stored key'}
          </Button>
        )}
      </div>
    </Field>
  );
}
