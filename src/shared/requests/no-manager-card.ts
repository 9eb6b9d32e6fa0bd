import { Component } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { personRemoveOutline } from 'ionicons/icons';
import { EmptyCard } from '../lists/empty-card';

addIcons({ personRemoveOutline });

/** Tells users without a manager that nobody can approve their requests. Displayed instead of the list of requests. */
@Component({
  selector: 'app-no-manager-card',
  imports: [EmptyCard, TranslatePipe],
  template: `
    <app-empty-card icon="person-remove-outline" heading="Você não possui Gerente cadastrado">
      {{ 'Favor contactar o gestor da plataforma' | translate }}
    </app-empty-card>
  `,
})
export class NoManagerCard {}
