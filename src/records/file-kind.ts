type FileKind = 'image' | 'video' | 'audio' | 'document';

const extensionPatterns: [FileKind, RegExp][] = [
  ['video', /mpg|mpeg|mkv|wmv|avi$|flv|mov|3gp|divx|f4v|m4v|h264|mp4|vob|rm|webm|ogv/],
  ['audio', /mp3|wav|aif|mid|flac|amr|aac|ogg|opus|wma|alac|pcm|m4a/],
  ['image', /jpg|jpeg|png|gif|bmp|tif|webp|heic|heif|avif|svg/],
];

/**
 * Returns the kind of a file according to its media type. If the type is missing or unspecific, the extension of the
 * file name decides.
 */
export function getFileKind({ type, name }: { type?: string; name?: string }): FileKind {
  const [, kind] = /^(image|video|audio)\b/.exec(type ?? '') ?? [];
  if (kind) return kind as FileKind;
  if (type && type !== 'application/octet-stream') return 'document';
  const extension = /[^/]\.([^./]+)$/.exec(name ?? '')?.[1].toLowerCase() ?? '';
  return extensionPatterns.find(([, pattern]) => pattern.test(extension))?.[0] ?? 'document';
}
