/** Two voices at once can't be understood: whatever begins to play stops the others that can be heard. */
export function keepOneVoice(): void {
  document.addEventListener(
    'play',
    ({ target }) => {
      for (const other of document.querySelectorAll<HTMLMediaElement>('audio, video'))
        if (other !== target && !other.muted) other.pause();
    },
    { capture: true },
  );
}
