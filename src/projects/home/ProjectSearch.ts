import { httpClient } from '../../common/httpClient.ts';
import { Pages } from '../list/Pages.ts';
import { RowList } from '../list/RowList.ts';
import { ProjectType } from '../records/enums.ts';
import type { ProjectItem } from '../records/items.ts';
import { pageSize, projectItemsOf } from '../records/projectRequests.ts';

/** The project search of all three tabs: one text, looked for among the projects of the tab that is open. */
export class ProjectSearch {
  projectName = '';
  projectType: ProjectType = ProjectType.my;
  readonly results = new RowList<ProjectItem>(findProjects(ProjectType.my, ''));

  /** Starts over with the text and the tab as they stand now. An empty text finds nothing and asks nothing. */
  search(): void {
    if (this.projectName === '') this.results.clear();
    else this.results.open(findProjects(this.projectType, this.projectName));
  }

  cancel(): void {
    this.projectName = '';
    this.results.clear();
  }
}

/** All pages are of one search, whatever has been typed since. */
const findProjects = (type: ProjectType, projectName: string) => () =>
  new Pages(pageSize, async page => ({
    ...projectItemsOf(await httpClient.post(`/search/${page}/${pageSize}`, { type, projectName })),
    // The shared list shows one page of what was found.
    last: type === ProjectType.share,
  }));
