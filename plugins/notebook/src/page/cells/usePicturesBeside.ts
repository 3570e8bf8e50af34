/*
 * Picks relative picture addresses out of Markdown text and reads their contents through the
 * page's session. A new text or session starts the reads again, and the map changes once all of
 * them have finished.
 */
import { useEffect, useState } from 'react';
import { useNotebookPage } from '../useNotebookPage';

const PICTURE = /!\[[^\]]*\]\(\s*(?:<([^<>\n]+)>|([^\s()]+))/g;
const HAS_SCHEME = /^(?:[a-z][a-z\d+.-]*:|\/\/|#)/i;

function decoded(address: string): string {
  try {
    return decodeURI(address);
  } catch {
    return address;
  }
}

/** The files beside the notebook that a text shows. */
export const picturesIn = (text: string): string[] =>
  Array.from(text.matchAll(PICTURE), ([, bracketed, plain]) => bracketed ?? plain ?? '')
    .filter((address) => !HAS_SCHEME.test(address))
    .map(decoded);

/** What they hold, by the address that the text gives them. */
export function usePicturesBeside(text: string): Record<string, string> {
  const { session } = useNotebookPage();
  const [pictures, setPictures] = useState<Record<string, string>>({});
  useEffect(() => {
    const paths = picturesIn(text);
    if (paths.length === 0) return undefined;
    // Reads for an earlier text may finish late, and without this they would replace the newer
    // pictures.
    let isCurrent = true;
    // The path was decoded for reading, so its key is encoded again: `k%C3%BCche.jpg` is read as
    // `küche.jpg` and kept under `k%C3%BCche.jpg`.
    const read = async (path: string) => [encodeURI(path), await session.readPicture(path)] as const;
    void Promise.all(paths.map(read)).then((found) => {
      if (isCurrent) setPictures(Object.fromEntries(found.flatMap(([url, data]) => (data ? [[url, data]] : []))));
    });
    return () => {
      isCurrent = false;
    };
  }, [session, text]);
  return pictures;
}
