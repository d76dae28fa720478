package com.volmera.app;

import android.content.Context;
import android.content.ContextWrapper;
import android.util.AttributeSet;
import android.webkit.WebView;
import android.webkit.WebViewClient;

/**
 * Shows the service's pages in the place of the plugin's own view. All web views end together, and Android ends the whole
 * app when one of them has no answer to that.
 */
public class PageView extends WebView {
    public PageView(Context context, AttributeSet attributes) {
        super(context, attributes);
    }

    @Override
    public void setWebViewClient(WebViewClient client) {
        super.setWebViewClient(new PageClient(client, app(getContext())));
    }

    /** A dialog wraps the context of the activity that it stands in. */
    private static MainActivity app(Context context) {
        return context instanceof MainActivity app ? app : app(((ContextWrapper) context).getBaseContext());
    }
}
