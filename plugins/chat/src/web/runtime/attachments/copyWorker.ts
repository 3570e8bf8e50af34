// Copies large files beside the window: each time their bytes pass through it, it misses a frame.
import { answerInTurn } from './askInTurn';
import { nameOfBytes } from './largeFiles';

answerInTurn(async ({ file, type }: { file: File; type: string }) => {
  const bytes = await file.arrayBuffer();
  return { url: await nameOfBytes(bytes), file: new File([bytes], file.name, { type }) };
});
