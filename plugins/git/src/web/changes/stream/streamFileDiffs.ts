import type { Pace } from './pace';
import { PatchSplitter } from './PatchSplitter';

/**
 * Hands over the text of each file of a patch as soon as it is there, and reads on when that has been dealt with.
 * Answers what it read when there was no file in it.
 */
export async function streamFileDiffs(
  body: ReadableStream<Uint8Array<ArrayBuffer>>,
  pace: Pace,
  onFile: (text: string[]) => Promise<void>,
): Promise<string | undefined> {
  const splitter = new PatchSplitter();
  for await (const text of body.pipeThrough(new TextDecoderStream())) {
    splitter.push(text);
    for (let file = splitter.takeAvailableFile(); file !== undefined; file = splitter.takeAvailableFile()) {
      await onFile(file);
    }
    // A long file comes in many pieces, which may all be there at once.
    if (pace.isDue()) await pace.pause();
  }
  const { fileText, fallbackPatchContent } = splitter.finish();
  if (fileText !== undefined) await onFile(fileText);
  return fallbackPatchContent;
}
