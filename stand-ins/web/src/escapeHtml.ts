/**
 * Replaces the signs that could end a text or a double-quoted attribute in HTML with numeric
 * references.
 */
export const escapeHtml = (value: string): string => value.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`);
