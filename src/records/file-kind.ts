type FileKind = 'image' | 'video' | 'audio' | 'document';

const endings: [FileKind, RegExp][] = [
  ['video', /mpg|mpeg|mkv|wmv|avi|flv|mov|3gp|divx|f4v|m4v|h264|mp4|vob|rm|webm|ogv/],
  ['audio', /mp3|wav|aif|mid|flac|amr|aac|ogg|opus|wma|alac|pcm|m4a/],
  ['image', /jpg|jpeg|png|gif|bmp|tif|webp|heic|heif|avif|svg/],
];

/**
 * Returns the kind of a file according to its media type. If the type is missing or unspecific, the extension of the
 * file name decides.
 */
export function fileKind({ type, name }: { type?: string; name?: string }): FileKind {
  const [, told] = /^(image|video|audio)\b/.exec(type ?? '') ?? [];
  if (told) return told as FileKind;
  if (type && type !== 'application/octet-stream') return 'document';
  const ending = /[^/]\.([^./]+)$/.exec(name ?? '')?.[1].toLowerCase() ?? '';
  return endings.find(([, words]) => words.test(ending))?.[0] ?? 'document';
}
