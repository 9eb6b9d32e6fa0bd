import { HttpErrorResponse } from '@angular/common/http';

/** If a request expects a text as its response, Angular also returns the server's error record as text. */
function parseBodyOfErrorResponse(body: unknown): unknown {
  if (typeof body !== 'string') return body;
  try {
    return JSON.parse(body);
  } catch {
    return undefined;
  }
}

/** Returns the message in the server's error response, or the phrase if there is none. */
export const serverMessageOr =
  (phrase: string) =>
  (error: unknown): string => {
    const body: unknown =
      error instanceof HttpErrorResponse ? parseBodyOfErrorResponse(error.error) : undefined;
    const message = body && typeof body === 'object' && 'message' in body ? body.message : undefined;
    return typeof message === 'string' && message ? message : phrase;
  };

const HTTP_STATUSES_OF_UNREACHABLE_SERVER = [0, 502, 503, 504];

/** True if the server sent no response, or if a proxy in front of the server returned an error. */
export const isServerUnreachableError = (error: unknown): boolean =>
  error instanceof HttpErrorResponse && HTTP_STATUSES_OF_UNREACHABLE_SERVER.includes(error.status);

export const isNotFoundError = (error: unknown): boolean =>
  error instanceof HttpErrorResponse && error.status === 404;

/** True if the server has rejected the request because of its length, for example a long text or a large file. */
export const isRequestTooLargeError = (error: unknown): boolean =>
  error instanceof HttpErrorResponse && [413, 414, 431].includes(error.status);

/** An error that the app has found before sending anything. Its message is displayed to the user. */
export class LocalError extends Error {}

/**
 * Chooses the error message: about the connection, from the server's response, or `phrase` if there is no other
 * message.
 */
export const errorMessageOr =
  (phrase: string, tooLong = 'O texto é longo demais') =>
  (error: unknown): string => {
    if (error instanceof LocalError) return error.message;
    if (isServerUnreachableError(error)) return 'Erro de conexão. Cheque sua rede';
    if (isRequestTooLargeError(error)) return tooLong;
    return serverMessageOr(phrase)(error);
  };
