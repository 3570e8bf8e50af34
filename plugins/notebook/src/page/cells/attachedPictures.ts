/** Pictures that were pasted into the cell. They lie in the notebook itself, which any program may have written. */
export function attachedPictures(attachments: unknown): Record<string, string> {
  const bundles = Object.entries((attachments ?? {}) as Record<string, Record<string, string> | null>);
  const pictures = bundles.flatMap(([name, bundle]) => {
    const found = Object.entries(bundle ?? {}).find(([type]) => /^image\/(?:png|jpeg|gif|webp)$/.test(type));
    return found ? [[`attachment:${encodeURI(name)}`, `data:${found[0]};base64,${found[1]}`]] : [];
  });
  return Object.fromEntries(pictures) as Record<string, string>;
}
