/** Whether a key writes or takes back a letter. */
export const isTextKey = ({ key, ctrlKey, metaKey, altKey }: KeyboardEvent): boolean =>
  (key.length === 1 || key === 'Backspace') && !(ctrlKey || metaKey || altKey);
