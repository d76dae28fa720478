import { httpClient } from '../../common/httpClient.ts';
import { RowList } from '../list/RowList.ts';
import { ProjectType } from '../records/enums.ts';
import type { ProjectItem } from '../records/items.ts';
import { Pages } from '../records/Pages.ts';
import { pageSize, projectItemsOf } from '../records/projectRequests.ts';

/** The search that the three project tabs share. It looks for one text among the projects of the open tab. */
export class ProjectSearch {
  projectName = '';
  projectType: ProjectType = ProjectType.my;
  readonly results = new RowList<ProjectItem>(findProjects(ProjectType.my, ''));

  /** Searches anew with the present text and tab. For an empty text nothing is sent and nothing is found. */
  search(): void {
    // Phones put a space behind a word that they propose.
    const sought = this.projectName.trim();
    if (sought === '') this.results.clear();
    else this.results.open(findProjects(this.projectType, sought));
  }

  cancel(): void {
    this.projectName = '';
    this.results.clear();
  }
}

/** The text and the tab are fixed here, so that later pages belong to the same search even if the user types on. */
const findProjects = (type: ProjectType, projectName: string) => () =>
  new Pages(pageSize, async (page, size) =>
    projectItemsOf(await httpClient.post(`/search/${page}/${size}`, { type, projectName })),
  );
