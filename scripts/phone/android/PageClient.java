package com.volmera.app;

import android.graphics.Bitmap;
import android.net.http.SslError;
import android.webkit.ClientCertRequest;
import android.webkit.HttpAuthHandler;
import android.webkit.RenderProcessGoneDetail;
import android.webkit.SslErrorHandler;
import android.webkit.WebResourceError;
import android.webkit.WebResourceRequest;
import android.webkit.WebResourceResponse;
import android.webkit.WebView;
import android.webkit.WebViewClient;

/** Answers for a page that has ended, and leaves all else to the plugin's own client. */
class PageClient extends WebViewClient {
    private final WebViewClient plugin;
    private final MainActivity app;

    PageClient(WebViewClient plugin, MainActivity app) {
        this.plugin = plugin;
        this.app = app;
    }

    @Override
    public boolean onRenderProcessGone(WebView view, RenderProcessGoneDetail detail) {
        app.startAgain();
        return true;
    }

    @Override
    public boolean shouldOverrideUrlLoading(WebView view, WebResourceRequest request) {
        return plugin.shouldOverrideUrlLoading(view, request);
    }

    @Override
    public void onReceivedClientCertRequest(WebView view, ClientCertRequest request) {
        plugin.onReceivedClientCertRequest(view, request);
    }

    @Override
    public WebResourceResponse shouldInterceptRequest(WebView view, WebResourceRequest request) {
        return plugin.shouldInterceptRequest(view, request);
    }

    @Override
    public void onReceivedHttpAuthRequest(WebView view, HttpAuthHandler handler, String host, String realm) {
        plugin.onReceivedHttpAuthRequest(view, handler, host, realm);
    }

    @Override
    public void onLoadResource(WebView view, String url) {
        plugin.onLoadResource(view, url);
    }

    @Override
    public void onPageStarted(WebView view, String url, Bitmap favicon) {
        plugin.onPageStarted(view, url, favicon);
    }

    @Override
    public void onPageFinished(WebView view, String url) {
        plugin.onPageFinished(view, url);
    }

    @Override
    public void doUpdateVisitedHistory(WebView view, String url, boolean isReload) {
        plugin.doUpdateVisitedHistory(view, url, isReload);
    }

    @Override
    public void onReceivedError(WebView view, WebResourceRequest request, WebResourceError error) {
        plugin.onReceivedError(view, request, error);
    }

    @Override
    public void onReceivedSslError(WebView view, SslErrorHandler handler, SslError error) {
        plugin.onReceivedSslError(view, handler, error);
    }
}
