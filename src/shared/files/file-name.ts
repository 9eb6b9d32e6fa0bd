import { inject, Pipe, type PipeTransform } from '@angular/core';
import type { FileTO } from '../../records/records';
import { isGenericNameForPictures } from '../../services/files/uploader';
import { Messages } from '../../services/overlays/messages';

/**
 * The name to display for a stored file. Photos are called "Foto", because the server gives all photos the same name.
 */
@Pipe({ name: 'fileName' })
export class FileNamePipe implements PipeTransform {
  private readonly messages = inject(Messages);

  transform({ name }: FileTO): string {
    return isGenericNameForPictures(name) ? this.messages.translate('Foto') : (name ?? '');
  }
}
