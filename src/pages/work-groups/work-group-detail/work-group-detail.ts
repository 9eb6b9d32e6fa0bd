import { HttpErrorResponse } from '@angular/common/http';
import {
  Component,
  computed,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  input,
  type OnInit,
  signal,
  viewChildren,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { ViewDidEnter } from '@ionic/angular/common';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { calendar, checkbox, document, home, list, megaphone, peopleOutline } from 'ionicons/icons';
import { catchError, EMPTY, startWith, switchMap } from 'rxjs';
import { Navigation } from '../../../app/navigation';
import type { PageName, Params } from '../../../app/page-registry';
import { Api, path } from '../../../services/api';
import { AppEvents } from '../../../services/app-events';
import { EmptyCard } from '../../../shared/empty-card';
import type { WorkGroupTO } from '../../../shared/records';
import { TabStack } from '../../../shared/tab-stack';
import { ui } from '../../../shared/ui';

addIcons({ calendar, checkbox, document, home, list, megaphone, peopleOutline });

interface Tab {
  page: PageName;
  title: string;
  icon: string;
  params?: Params;
}

/** The tab that is open to everyone. */
const HOME = 'Nuvra';

const tabs: Tab[] = [
  { page: HOME, title: 'Home', icon: 'home' },
  { page: 'News', title: 'Notícias', icon: 'megaphone' },
  { page: 'Events', title: 'Agenda', icon: 'calendar' },
  // Folder 0 stands for the group's own.
  { page: 'CmsDetail', title: 'Arquivos', icon: 'document', params: { id: 0 } },
  { page: 'Poll', title: 'Enquetes', icon: 'checkbox' },
  { page: 'Task', title: 'Tarefas', icon: 'list' },
];

/** A work group: its feed, and for members the pages of other pods with what belongs to the group. */
@Component({
  selector: 'page-work-group-detail',
  imports: [ui, EmptyCard, TabStack, TranslatePipe],
  templateUrl: './work-group-detail.html',
  styleUrl: './work-group-detail.scss',
})
export class WorkGroupDetail implements OnInit, ViewDidEnter {
  private readonly api = inject(Api);
  private readonly destroyRef = inject(DestroyRef);
  private readonly events = inject(AppEvents);
  private readonly navigation = inject(Navigation);

  readonly id = input.required<number>();

  protected readonly home = HOME;
  protected readonly tabs = tabs;
  protected readonly isMember = signal(false);
  protected readonly isGone = signal(false);

  private readonly chosen = signal<PageName>(HOME);
  /** A tab's pages are built when it is first chosen and kept from then on. */
  private readonly visited = signal<readonly PageName[]>([HOME]);
  protected readonly selected = computed(() => (this.isMember() ? this.chosen() : HOME));
  protected readonly openTabs = computed(() =>
    tabs
      .filter(({ page }) => page === HOME || (this.isMember() && this.visited().includes(page)))
      .map((tab) => ({ ...tab, params: { ...tab.params, workGroupId: this.id() } })),
  );

  private readonly stacks = viewChildren(TabStack);

  constructor() {
    this.navigation.attachInner(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement, () =>
      this.stacks()
        .find(({ page }) => page() === this.selected())
        ?.stack(),
    );
    // How many steps back there are depends on the tab on show.
    effect(() => {
      this.selected();
      this.navigation.changes.next();
    });
  }

  ngOnInit(): void {
    this.events
      .on('reloadWorkgroup')
      .pipe(
        startWith(undefined),
        switchMap(() => this.getGroup()),
        takeUntilDestroyed(this.destroyRef),
      )
      .subscribe(({ member }) => this.isMember.set(member === true));
  }

  ionViewDidEnter(): void {
    this.select(HOME);
  }

  protected select(page: PageName): void {
    this.chosen.set(page);
    if (!this.visited().includes(page)) this.visited.update((pages) => [...pages, page]);
  }

  private getGroup() {
    return this.api.get<WorkGroupTO>(path`/group/workGroup/${this.id()}`).pipe(
      catchError((error: unknown) => {
        if (error instanceof HttpErrorResponse && error.status === 404 && !this.isGone()) {
          this.isGone.set(true);
          this.events.publish('reloadWorkgroup');
        }
        return EMPTY;
      }),
    );
  }
}
