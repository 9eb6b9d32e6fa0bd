import { NgTemplateOutlet } from '@angular/common';
import { Component, contentChild, Directive, inject, TemplateRef } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { addIcons } from 'ionicons';
import { peopleOutline } from 'ionicons/icons';
import { map } from 'rxjs';
import { ReportingLine } from '../../services/reporting-line';
import { EmptyCard } from '../lists/empty-card';
import { LoadStatus } from '../lists/load-status';
import { JobTitlePipe } from '../people/name-pipes';
import { PersonRow } from '../people/person-row';
import { onRefresh } from '../refresh-triggers';
import { TreeNodeTemplate } from '../tree-view/tree-node';
import { TreeView } from '../tree-view/tree-view';
import { ui } from '../ui';
import { buildTeamTree, type TeamTreeNode } from './team-tree';

addIcons({ peopleOutline });

/** Additional content for each card of the tree: `<ng-container *teamNode="let node">`. */
@Directive({ selector: '[teamNode]' })
export class TeamNodeTemplate {
  readonly template = inject<TemplateRef<{ $implicit: TeamTreeNode }>>(TemplateRef);

  static ngTemplateContextGuard(
    _directive: TeamNodeTemplate,
    _context: unknown,
  ): _context is { $implicit: TeamTreeNode } {
    return true;
  }
}

/** The content of a page with the user's team: a card for the manager, and below it a card for each member. */
@Component({
  selector: 'app-team-tree-view',
  imports: [ui, EmptyCard, JobTitlePipe, LoadStatus, NgTemplateOutlet, PersonRow, TreeNodeTemplate, TreeView],
  template: `
    <ion-content>
      <app-load-status [resource]="nodes" />
      @if (nodes.hasValue()) {
        @if (nodes.value().length) {
          <app-tree-view label="Minha Equipe">
            <ng-container *treeNode="let node of nodes.value()">
              <app-person-row [user]="node" [button]="false" lines="none">
                <p>{{ node.jobTitle | jobTitle }}</p>
                <p>{{ node.company | jobTitle }}</p>
              </app-person-row>
              @if (nodeTemplate(); as more) {
                <ng-container
                  [ngTemplateOutlet]="more.template"
                  [ngTemplateOutletContext]="{ $implicit: node }"
                />
              }
            </ng-container>
          </app-tree-view>
        } @else {
          <app-empty-card icon="people-outline" heading="Você não é gestor de nenhum usuário." />
        }
      }
    </ion-content>
  `,
  styles: `
    :host {
      display: contents;
    }
    app-tree-view {
      --indent: 0;
    }
  `,
})
export class TeamTreeView {
  private readonly reportingLine = inject(ReportingLine);

  protected readonly nodeTemplate = contentChild(TeamNodeTemplate);
  private readonly loadNodes = () =>
    this.reportingLine.loadTimeCardManagerTeam().pipe(map((teams) => buildTeamTree(teams)));
  protected readonly nodes = rxResource({ stream: this.loadNodes });

  constructor() {
    // `nodes.reload` would hide the tree if the server can't be reached.
    onRefresh(() =>
      this.loadNodes().subscribe({ next: (nodes) => this.nodes.set(nodes), error: console.error }),
    );
  }
}
