/** A picture, a diagram or a page as a chat shows it. */
export type ChatMedia =
  | {
      kind: 'image';
      src: string;
      alt?: string | undefined;
      filename?: string | undefined;
      /** What the picture was made of, where it still is a file. */
      file?: File | undefined;
    }
  | { kind: 'mermaid'; code: string; label: string }
  | { kind: 'page'; title: string; html: string };

export type GalleryItem = ChatMedia & { id: string };
