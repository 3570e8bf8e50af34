/** Calls back for each new picture of a video, until the returned function is called. */
export function followVideo(video: HTMLVideoElement, onPicture: () => void): () => void {
  return 'requestVideoFrameCallback' in video ? followFrames(video, onPicture) : followClock(video, onPicture);
}

function followFrames(video: HTMLVideoElement, onPicture: () => void): () => void {
  const next = () => {
    onPicture();
    request = video.requestVideoFrameCallback(next);
  };
  let request = video.requestVideoFrameCallback(next);
  return () => video.cancelVideoFrameCallback(request);
}

/** Where the browser does not tell of new pictures, a moved clock does. */
function followClock(video: HTMLVideoElement, onPicture: () => void): () => void {
  const stopped = new AbortController();
  let request = 0;
  let shownAt = -1;
  const look = () => {
    request = 0;
    if (stopped.signal.aborted || video.paused || video.ended) return;
    if (video.currentTime !== shownAt) {
      shownAt = video.currentTime;
      onPicture();
    }
    request = requestAnimationFrame(look);
  };
  const start = () => {
    if (request === 0) look();
  };
  video.addEventListener('play', start, { signal: stopped.signal });
  video.addEventListener('seeked', onPicture, { signal: stopped.signal });
  start();
  return () => {
    stopped.abort();
    cancelAnimationFrame(request);
  };
}
