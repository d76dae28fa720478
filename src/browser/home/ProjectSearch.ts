import { httpClient } from '../../common/httpClient.ts';
import { RowList } from '../list/RowList.ts';
import { ProjectType } from '../records/enums.ts';
import { ProjectItem } from '../records/items.ts';
import type { ServiceProject } from '../records/ProjectRecord.ts';
import { expectList, getThumbnails, pageSize } from '../records/projectRequests.ts';

/** The project search of all three tabs: one text, looked for among the projects of the tab that is open. */
export class ProjectSearch {
  projectName = '';
  projectType: ProjectType = ProjectType.my;
  readonly results = new RowList<ProjectItem>(page => this.load(page));

  /** Starts over with the text and the tab as they stand now. An empty text finds nothing and asks nothing. */
  search(): void {
    if (this.projectName === '') this.results.clear();
    else this.results.open();
  }

  cancel(): void {
    this.projectName = '';
    this.results.clear();
  }

  private async load(page: number) {
    const { projectType: type, projectName } = this;
    const found = expectList<ServiceProject>(
      await httpClient.post(`/search/${page}/${pageSize}`, { type, projectName }),
    );
    const builders = found.map(project => ProjectItem.parseObjectToProjectItem(project));
    const thumbnails = found.length > 0 ? await getThumbnails(found.map(({ id }) => id).join(',')) : {};
    const rows = builders.map(builder => {
      const { id } = builder.build();
      return builder.setThumbnail(thumbnails[id] ?? '').build();
    });
    // The shared list shows one page of what was found.
    return { rows, last: type === ProjectType.share };
  }
}
