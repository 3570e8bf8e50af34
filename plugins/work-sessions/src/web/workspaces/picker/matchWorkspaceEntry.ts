/** Finds an entry by what people read, never by its id. */
export const matchWorkspaceEntry = (value: string, search: string, keywords: readonly string[] = []): number => {
  const wanted = search.trim().normalize().toLowerCase();
  const texts = keywords.length > 0 ? keywords : [value];
  return texts.some((text) => text.normalize().toLowerCase().includes(wanted)) ? 1 : 0;
};
