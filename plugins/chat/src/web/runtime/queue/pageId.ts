/** Tells this page from those of other windows, and from the one that was here before it was loaded anew. */
export const PAGE_ID: string = crypto.randomUUID();
